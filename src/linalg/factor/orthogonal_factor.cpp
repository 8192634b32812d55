/*
 * Computes a QR factorisation, forms the leading columns of Q explicitly, or multiplies a matrix
 * by Q, which is kept as reflectors: their vectors below the diagonal of a and their factors in
 * tau. While much of the matrix is left, reflectors are gathered into panels of 32 and applied as
 * one block; the rest are applied singly. Factorising runs forwards through the panels and forming
 * Q runs backwards, and multiplying picks the direction from the side and the transposition. The
 * vectors are overwritten when Q is formed, so any multiplication with them has to come first.
 */
#include "linalg/factor/orthogonal_factor.hpp"

#include <algorithm>

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Reflectors that are applied together: enough for the matrix product, few enough to be made one by one.
constexpr std::ptrdiff_t panel = 32;

// How many of k reflectors come in panels. What is left of the matrix after them stays in a near cache, where they are
// faster one by one.
std::ptrdiff_t count_in_panels(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k)
{
    // For m = n = k = 200 the remainders are 200, 168 and 136 squared, all above 16384, then 104
    // squared, which is below: 96 reflectors go in panels. The last addition may pass k, hence the
    // minimum.
    constexpr std::ptrdiff_t near = 1 << 14;
    std::ptrdiff_t i = 0;
    while (i < k && (m - i) * (n - i) > near) i += panel;
    return std::min(i, k);
}

template <class T>
void apply_panel(SideOption side, TransposeOption trans, std::ptrdiff_t order, std::ptrdiff_t count,
                 const MatrixView<const T>& v, Strided<const T> tau, std::ptrdiff_t m, std::ptrdiff_t n,
                 const MatrixView<T>& c)
{
    // The room for the block factor suffices for at most panel reflectors, so count may not exceed
    // that.
    T storage[panel * panel];
    const MatrixView<T> t{storage, panel};
    const ReflectorBlock<T> block{order, count, v};
    form_block_factor(block, tau, t);
    apply_reflector_block<T>(side, trans, block, t, m, n, c);
}

// Multiplies by a single reflector, whose vector must not be touched.
constexpr std::ptrdiff_t longest_copy = 2048;
// The unnamed count keeps the signature equal to that of apply_panel, so that the caller can
// choose between them. The order may not exceed longest_copy.
template <class T>
void apply_copy(SideOption side, TransposeOption trans, std::ptrdiff_t order, std::ptrdiff_t,
                const MatrixView<const T>& v, Strided<const T> tau, std::ptrdiff_t m, std::ptrdiff_t n,
                const MatrixView<T>& c)
{
    T storage[longest_copy], *const with_unit = storage;
    // The copied first element belongs to R or is otherwise not part of the vector, so the one
    // replaces it.
    copy(order, column(v, 0, 0), with_unit);
    with_unit[0] = one<T>;
    apply_reflector<T>(side, m, n, with_unit, trans == NoTranspose ? tau[0] : conjugate(tau[0]), c);
}

template <class T>
void factorise_one_by_one(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> tau)
{
    for (std::ptrdiff_t i = 0; i < std::min(m, n); ++i) {
        tau[i] = make_reflector(m - i, a(i, i), column(a, i + 1, i));
        // The vector passed on begins at a(i, i), where a one must stand during the product,
        // although the place belongs to R.
        const UnitElement unit(a(i, i));
        apply_reflector<T>(LeftSide, m - i, n - i - 1, column(a, i, i), conjugate(tau[i]), a.from(i, i + 1));
    }
}

// The columns from k on are those of the unit matrix.
template <class T>
void form_one_by_one(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, const MatrixView<T>& a, Strided<const T> tau)
{
    // Going backwards, the columns to the right already hold the product of the later reflectors
    // when reflector i is applied to them.
    for (std::ptrdiff_t i = k - 1; i >= 0; --i) {
        a(i, i) = one<T>;
        apply_reflector<T>(LeftSide, m - i, n - i - 1, column(a, i, i), tau[i], a.from(i, i + 1));
        // Column i becomes the unit vector minus tau times v, which must wait until v has been
        // applied. With v = (1, 2) and tau = 0.4 it is (0.6, -0.8), of length one.
        scale(m - i - 1, -tau[i], column(a, i + 1, i));
        a(i, i) = one<T> - tau[i];
        fill(i, T{}, column(a, 0, i));
    }
}

}  // namespace

template <class T>
void factorise_qr(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> tau)
{
    const std::ptrdiff_t in_panels = count_in_panels(m, n, std::min(m, n));
    for (std::ptrdiff_t i = 0; i < in_panels; i += panel) {
        const std::ptrdiff_t count = std::min(panel, in_panels - i), next = i + count;
        // Only the panel's own columns are updated here; those to the right wait for the whole
        // block, applied conjugate transposed, as R is Q^H A.
        factorise_one_by_one(m - i, count, a.from(i, i), tau + i);
        if (next < n)
            apply_panel<T>(LeftSide, ConjugateTranspose, m - i, count, a.from(i, i), tau + i, m - i, n - next,
                           a.from(i, next));
    }
    factorise_one_by_one(m - in_panels, n - in_panels, a.from(in_panels, in_panels), tau + in_panels);
}

template <class T>
void form_orthogonal_factor(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, const MatrixView<T>& a,
                            Strided<const T> tau)
{
    for (std::ptrdiff_t j = k; j < n; ++j) {
        fill(m, T{}, column(a, 0, j));
        a(j, j) = one<T>;
    }
    const std::ptrdiff_t in_panels = count_in_panels(m, n, k);
    // The last reflectors come first, since the panels before them multiply their result.
    form_one_by_one(m - in_panels, n - in_panels, k - in_panels, a.from(in_panels, in_panels), tau + in_panels);
    // These rows still hold elements of R, which the panels would otherwise multiply into Q.
    for (std::ptrdiff_t j = in_panels; j < k; ++j) fill(in_panels, T{}, column(a, 0, j));

    // With 40 reflectors in panels, i is 32 and then 0, with counts 8 and 32. For none, the
    // division gives i = 0, so in_panels has to be tested as well.
    for (std::ptrdiff_t i = (in_panels - 1) / panel * panel; i >= 0 && in_panels > 0; i -= panel) {
        const std::ptrdiff_t count = std::min(panel, in_panels - i), next = i + count;
        // The block must be applied before form_one_by_one overwrites its vectors.
        if (next < n)
            apply_panel<T>(LeftSide, NoTranspose, m - i, count, a.from(i, i), tau + i, m - i, n - next,
                           a.from(i, next));
        form_one_by_one(m - i, count, count, a.from(i, i), tau + i);
        for (std::ptrdiff_t j = i; j < next; ++j) fill(i, T{}, column(a, 0, j));
    }
}

template <class T>
void multiply_by_orthogonal_factor(SideOption side, TransposeOption trans, std::ptrdiff_t m, std::ptrdiff_t n,
                                   std::ptrdiff_t k, const MatrixView<const T>& v, Strided<const T> tau,
                                   const MatrixView<T>& c)
{
    // Q is the product of its reflectors in ascending order, so Q C needs the last one first,
    // while C Q and Q^H C begin with the first.
    const bool left = side == LeftSide, forward = left != (trans == NoTranspose);
    const std::ptrdiff_t order = left ? m : n, others = left ? n : m;
    // Single reflectors also need a vector that fits the copy; longer ones go in panels even when
    // the matrix is small.
    const bool one_by_one = order <= longest_copy && (others <= 4 || count_in_panels(m, n, k) == 0);
    const std::ptrdiff_t together = one_by_one ? 1 : panel, parts_of_q = (k + together - 1) / together;
    for (std::ptrdiff_t step = 0; step < parts_of_q; ++step) {
        // For k = 70 in panels there are three parts; backwards they start at 64, 32 and 0, and
        // the first of these has 6 reflectors.
        const std::ptrdiff_t i = together * (forward ? step : parts_of_q - 1 - step);
        const std::ptrdiff_t count = std::min(together, k - i), rows = left ? m - i : m, columns = left ? n : n - i;
        const auto apply = one_by_one ? apply_copy<T> : apply_panel<T>;
        // Reflector i leaves the first i rows, or columns from the right, unchanged, so the view
        // of c starts at i.
        apply(side, trans, order - i, count, v.from(i, i), tau + i, rows, columns, left ? c.from(i, 0) : c.from(0, i));
    }
}

template void factorise_qr(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<double>&, Strided<double>);
template void factorise_qr(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<Complex>&, Strided<Complex>);
template void form_orthogonal_factor(std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t, const MatrixView<double>&,
                                     Strided<const double>);
template void form_orthogonal_factor(std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t, const MatrixView<Complex>&,
                                     Strided<const Complex>);
template void multiply_by_orthogonal_factor(SideOption, TransposeOption, std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t,
                                            const MatrixView<const double>&, Strided<const double>,
                                            const MatrixView<double>&);
template void multiply_by_orthogonal_factor(SideOption, TransposeOption, std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t,
                                            const MatrixView<const Complex>&, Strided<const Complex>,
                                            const MatrixView<Complex>&);

}  // namespace xel
