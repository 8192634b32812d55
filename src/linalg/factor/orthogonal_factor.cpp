#include "linalg/factor/orthogonal_factor.hpp"

#include <algorithm>

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Reflectors that are applied together: enough for the matrix product, few enough to be made one by one.
constexpr std::ptrdiff_t panel = 32;

template <class T>
void apply_panel(SideOption side, TransposeOption trans, std::ptrdiff_t order, std::ptrdiff_t count,
                 const MatrixView<const T>& v, Strided<const T> tau, std::ptrdiff_t m, std::ptrdiff_t n,
                 const MatrixView<T>& c)
{
    T storage[panel * panel];
    const MatrixView<T> t{storage, panel};
    const ReflectorBlock<T> block{order, count, v};
    form_block_factor(block, tau, t);
    apply_reflector_block<T>(side, trans, block, t, m, n, c);
}

template <class T>
void factorise_panel(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> tau)
{
    for (std::ptrdiff_t i = 0; i < std::min(m, n); ++i) {
        tau[i] = make_reflector(m - i, a(i, i), column(a, i + 1, i));
        const UnitElement unit(a(i, i));
        apply_reflector<T>(LeftSide, m - i, n - i - 1, column(a, i, i), conjugate(tau[i]), a.from(i, i + 1));
    }
}

template <class T>
void form_panel(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<const T> tau)
{
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        a(i, i) = one<T>;
        apply_reflector<T>(LeftSide, m - i, n - i - 1, column(a, i, i), tau[i], a.from(i, i + 1));
        scale(m - i - 1, -tau[i], column(a, i + 1, i));
        a(i, i) = one<T> - tau[i];
        fill(i, T{}, column(a, 0, i));
    }
}

}  // namespace

template <class T>
void factorise_qr(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> tau)
{
    const std::ptrdiff_t k = std::min(m, n);
    for (std::ptrdiff_t i = 0; i < k; i += panel) {
        const std::ptrdiff_t count = std::min(panel, k - i), next = i + count;
        factorise_panel(m - i, count, a.from(i, i), tau + i);
        if (next < n)
            apply_panel<T>(LeftSide, ConjugateTranspose, m - i, count, a.from(i, i), tau + i, m - i, n - next,
                           a.from(i, next));
    }
}

template <class T>
void form_orthogonal_factor(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, const MatrixView<T>& a,
                            Strided<const T> tau)
{
    for (std::ptrdiff_t j = k; j < n; ++j) {
        fill(m, T{}, column(a, 0, j));
        a(j, j) = one<T>;
    }
    for (std::ptrdiff_t i = (k - 1) / panel * panel; i >= 0 && k > 0; i -= panel) {
        const std::ptrdiff_t count = std::min(panel, k - i), next = i + count;
        if (next < n)
            apply_panel<T>(LeftSide, NoTranspose, m - i, count, a.from(i, i), tau + i, m - i, n - next,
                           a.from(i, next));
        form_panel(m - i, count, a.from(i, i), tau + i);
        for (std::ptrdiff_t j = i; j < next; ++j) fill(i, T{}, column(a, 0, j));
    }
}

template <class T>
void multiply_by_orthogonal_factor(SideOption side, TransposeOption trans, std::ptrdiff_t m, std::ptrdiff_t n,
                                   std::ptrdiff_t k, const MatrixView<const T>& v, Strided<const T> tau,
                                   const MatrixView<T>& c)
{
    const bool left = side == LeftSide, forward = left != (trans == NoTranspose);
    const std::ptrdiff_t panels = (k + panel - 1) / panel;
    for (std::ptrdiff_t step = 0; step < panels; ++step) {
        const std::ptrdiff_t i = panel * (forward ? step : panels - 1 - step);
        const std::ptrdiff_t count = std::min(panel, k - i);
        if (left) apply_panel<T>(side, trans, m - i, count, v.from(i, i), tau + i, m - i, n, c.from(i, 0));
        else apply_panel<T>(side, trans, n - i, count, v.from(i, i), tau + i, m, n - i, c.from(0, i));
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
