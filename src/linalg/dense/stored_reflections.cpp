/*
 * Makes, applies and multiplies out Householder reflections that stand beneath the diagonal of an
 * array. Two kinds, Plain and Guarded, differ in how a scalar turns into the factors gamma and
 * tau; the rest is shared code. A factorisation makes reflections one by one within a panel and
 * then applies the panel as a block to the columns on its right. Multiplying and forming Q load
 * panel after panel into a copy in unit form, from the last to the first for Q and from the first
 * to the last for its adjoint.
 */
#include "linalg/dense/stored_reflections.hpp"

#include <algorithm>
#include <utility>

#include "frame/workspace.hpp"
#include "linalg/dense/guarded_reflections.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/reflections.hpp"

namespace xel {
namespace {

// Reflections that are applied together: enough for the matrix product, few enough to be made one by one.
constexpr std::ptrdiff_t panel = 32;

// A matrix that stays in the nearer caches is quickest with one reflection after the other.
template <class T>
bool is_small(std::ptrdiff_t rows, std::ptrdiff_t columns)
{
    // The limit counts doubles: a complex matrix of 100 by 100 has 20000 and is still small, a
    // real one of 200 by 200 has 40000 and isn't.
    return rows * columns * parts<T> <= 20000;
}

// ---- The kinds of reflections ----

// The scalar of a reflection is zeta (or theta, whose real part that is), and P = I - gamma u u^H with u = (zeta, z).
// In unit form P^H = I - tau v v^H, where v = u / zeta begins with 1.

struct Plain {
    template <class T>
    static T make(std::ptrdiff_t n, T& alpha, Strided<T> x, double tolerance)
    {
        return make_reflection(n, alpha, x, tolerance);
    }
    // gamma belongs to u as it is stored, tau to u divided by zeta, so tau carries an additional
    // zeta * zeta.
    static double gamma(double) { return 1.0; }
    static Complex gamma(Complex theta) { return {1.0, theta.im}; }

    // For zeta = 1.2, tau is 1.44. A zeta that isn't positive stands for no reflection, and tau =
    // 0 gives the identity.
    static double tau(double zeta) { return zeta <= 0.0 ? 0.0 : zeta * zeta; }
    // A theta that only turns one element has nothing beneath the 1.
    static Complex tau(Complex theta)
    {
        // The negated comparison sends a NaN this way, so that it spreads into the results. gamma
        // is conjugated because the factorisation multiplies by I - gamma u u^H, and Q consists of
        // the adjoints.
        if (!(theta.re <= 0.0)) return conjugate(gamma(theta)) * (theta.re * theta.re);
        // Here 1 - tau is the conjugate of theta, which undoes the scaling of the row in
        // reflect(). For theta = -0.6 + 0.8i, tau is 1.6 + 0.8i and 1 - tau = -0.6 - 0.8i. With
        // theta = 0 nothing happens.
        return theta.im != 0.0 ? Complex{1.0 - theta.re, theta.im} : Complex{};
    }
};

// With gamma = 1 / zeta, tau = gamma * zeta * zeta is zeta itself: 1.25 gives 0.8 * 1.5625 = 1.25.
// A zeta of 0 doesn't reach gamma(), as reflect() returns before.
struct Guarded {
    static double make(std::ptrdiff_t n, double& alpha, Strided<double> x, double tolerance)
    {
        return make_guarded_reflection(n, alpha, x, tolerance);
    }
    static double gamma(double zeta) { return 1.0 / zeta; }
    static double tau(double zeta) { return zeta; }
};

// Some successive reflections in unit form, copied from the caller's array.
template <class Kind, class T>
class Panel {
public:
    // Makes room for reflections of at most that order, of which there are count in all.
    Panel(std::ptrdiff_t order, std::ptrdiff_t count) : memory_(order, std::min(panel, count)) {}
    explicit operator bool() const { return bool(memory_); }

    // Each vector lies in one piece, and the next follows after order elements, so views for
    // different orders place the same element differently.
    MatrixView<T> array(std::ptrdiff_t order) const { return {memory_, 1, order}; }

    // Reflection number first doesn't touch the rows before its own, which is why the order
    // shrinks by first.
    void load(const StoredReflections<T>& q, std::ptrdiff_t first, std::ptrdiff_t count)
    {
        load(q.order - first, count, q.vectors.from(first, first), q.scalars + first);
    }
    // The vectors may stand in array(order) already.
    void load(std::ptrdiff_t order, std::ptrdiff_t count, const MatrixView<const T>& vectors, Strided<const T> scalars)
    {
        // Element (i, j) is read before it is written, and none is read again later, so the
        // vectors may be the array itself.
        const MatrixView<T> v = array(order);
        double factor[panel];
        for (std::ptrdiff_t j = 0; j < count; ++j) {
            const double zeta = real_part(scalars[j]);
            tau_[j] = Kind::tau(scalars[j]);
            // A factor of 0 marks a vector that is nothing but its leading 1. Zeros are stored for
            // it, whatever stands in the caller's array.
            factor[j] = zeta <= 0.0 ? 0.0 : 1.0 / zeta;
        }
        for (std::ptrdiff_t i = 0; i < order; ++i) {
            // Elements above the ones aren't set and may still hold parts of R; form() clears them
            // where it needs zeros.
            const std::ptrdiff_t beneath = std::min(i, count);
            for (std::ptrdiff_t j = 0; j < beneath; ++j) v(i, j) = factor[j] == 0.0 ? T{} : vectors(i, j) * factor[j];
            if (i < count) v(i, i) = one<T>;
        }
        block_ = {order, count, v};
    }

    // C := P(0) ... P(count-1) C, or its conjugate transpose times C.
    void multiply(TransposeOption trans, std::ptrdiff_t columns, const MatrixView<T>& c) const
    {
        const bool plain = trans == NoTranspose;
        // Forming the block factor pays only for enough columns and a matrix too large for the
        // nearer caches.
        if (columns >= 12 && !is_small<T>(block_.order, columns)) {
            T storage[panel * panel];
            const MatrixView<T> t{storage, panel};
            form_block_factor<T>(block_, tau_, t);
            return apply_reflector_block<T>(LeftSide, plain ? NoTranspose : ConjugateTranspose, block_, t, block_.order,
                                            columns, c);
        }
        for (std::ptrdiff_t step = 0; step < block_.count; ++step) {
            // The factor next to C acts first: with three reflections k runs 2, 1, 0 for the
            // product, and 0, 1, 2 for its adjoint.
            const std::ptrdiff_t k = plain ? block_.count - 1 - step : step;
            apply_reflector<T>(LeftSide, block_.order - k, columns, column(block_.v, k, k),
                               plain ? tau_[k] : conjugate(tau_[k]), c.from(k, 0));
        }
    }

    // The first columns of P(0) ... P(count-1). They take the place of the vectors here, and are copied from there.
    void form(const MatrixView<T>& q)
    {
        // Works backwards, so that the columns after k already hold the product of the later
        // reflections when P(k) is applied. The vectors are used up, and another use of the panel
        // needs a new load().
        const std::ptrdiff_t order = block_.order, count = block_.count;
        const MatrixView<T> v = array(order);
        for (std::ptrdiff_t k = count - 1; k >= 0; --k) {
            // P(k) leaves the columns before k alone, and is the first to reach row k.
            for (std::ptrdiff_t j = k + 1; j < count; ++j) v(k, j) = T{};
            // Must come before column k is overwritten, since that column is still the vector of
            // P(k).
            apply_reflector<T>(LeftSide, order - k, count - k - 1, column(v, k, k), tau_[k], v.from(k, k + 1));
            // Column k becomes P(k) times a unit column, which is that unit column minus tau v. As
            // v begins with 1, its first element ends as 1 - tau.
            walk(order - k, column(v, k, k), [tau = tau_[k]](T& x) { x = T{} - tau * x; });
            v(k, k) += one<T>;
        }
        for (std::ptrdiff_t i = 0; i < order; ++i)
            for (std::ptrdiff_t j = 0; j < count; ++j) q(i, j) = v(i, j);
    }

private:
    const Workspace<T> memory_;
    ReflectorBlock<T> block_{};
    T tau_[panel];
};

// Finds P(k) for column k and multiplies the columns to its right.
template <class Kind, class T>
void reflect(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, double tolerance, const MatrixView<T>& a, T& scalar)
{
    T& diagonal = a(k, k);
    scalar = Kind::make(m - k - 1, diagonal, column(a, k + 1, k), tolerance);
    if (equals(scalar, 0.0) || k + 1 == n) return;
    // This scalar only turns the diagonal element. The rest of row k is multiplied by it, and
    // there is no vector to apply.
    if (real_part(scalar) <= 0.0) return scale(n - k - 1, scalar, row(a, k, k + 1));

    // zeta stands on the diagonal for a moment, so that the column from there on is the whole
    // vector u. Afterwards the element of R must return.
    const T beta = std::exchange(diagonal, one<T> * real_part(scalar));
    apply_reflector<T>(LeftSide, m - k, n - k - 1, column(a, k, k), Kind::gamma(scalar), a.from(k, k + 1));
    diagonal = beta;
}

template <class Kind, class T>
void factorise_one_by_one(std::ptrdiff_t m, std::ptrdiff_t n, double tolerance, const MatrixView<T>& a,
                          Strided<T> scalars)
{
    for (std::ptrdiff_t k = 0; k < n; ++k) reflect<Kind>(m, n, k, tolerance, a, scalars[k]);
}

template <class Kind, class T>
void factorise(std::ptrdiff_t m, std::ptrdiff_t n, double tolerance, const MatrixView<T>& a, Strided<T> scalars)
{
    if (is_small<T>(m, n)) return factorise_one_by_one<Kind>(m, n, tolerance, a, scalars);
    Panel<Kind, T> reflections(m, n);
    // A lack of memory isn't an error here: the slower way needs none and leads to the same
    // factorisation but for rounding.
    if (!reflections) return factorise_one_by_one<Kind>(m, n, tolerance, a, scalars);

    // With n = 70 the panels begin at 0, 32 and 64, and the last has 6 columns.
    for (std::ptrdiff_t k = 0; k < n; k += panel) {
        const std::ptrdiff_t order = m - k, count = std::min(panel, n - k), next = k + count;
        const MatrixView<T> own = a.from(k, k), copied = reflections.array(order);
        for (std::ptrdiff_t i = 0; i < order; ++i)
            for (std::ptrdiff_t j = 0; j < count; ++j) copied(i, j) = own(i, j);
        factorise_one_by_one<Kind>(order, count, tolerance, copied, scalars + k);
        // The copy has to go back before load(), which turns it into unit form on the spot and so
        // destroys the diagonal of R and the stored scaling.
        for (std::ptrdiff_t i = 0; i < order; ++i)
            for (std::ptrdiff_t j = 0; j < count; ++j) own(i, j) = copied(i, j);
        if (next == n) return;
        reflections.load(order, count, copied, scalars + k);
        // The columns to the right are multiplied by the adjoint, because R = Q^H A.
        reflections.multiply(ConjugateTranspose, n - next, a.from(k, next));
    }
}

template <class Kind, class T>
bool multiply(TransposeOption trans, const StoredReflections<T>& q, std::ptrdiff_t columns, const MatrixView<T>& b)
{
    // The only step that can fail, taken before b is touched.
    Panel<Kind, T> reflections(q.order, q.count);
    if (!reflections) return false;
    const std::ptrdiff_t panels = (q.count + panel - 1) / panel;
    for (std::ptrdiff_t step = 0; step < panels; ++step) {
        // For 70 reflections there are three panels: Q b takes them from 64, 32 and 0, the adjoint
        // from 0, 32 and 64.
        const std::ptrdiff_t first = panel * (trans == NoTranspose ? panels - 1 - step : step);
        reflections.load(q, first, std::min(panel, q.count - first));
        reflections.multiply(trans, columns, b.from(first, 0));
    }
    return true;
}

}  // namespace

template <class T>
void reflect_column(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, double tolerance, const MatrixView<T>& a,
                    T& scalar)
{
    reflect<Plain>(m, n, k, tolerance, a, scalar);
}

template <class T>
void factorise_by_reflections(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> scalars)
{
    factorise<Plain>(m, n, 0.0, a, scalars);
}

void factorise_by_guarded_reflections(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<double>& a, double zeta[])
{
    // The smallest number serves as tolerance here, where the plain reflections have 0.
    factorise<Guarded, double>(m, n, smallest, a, zeta);
}

template <class T>
bool multiply_by_reflections(TransposeOption trans, const StoredReflections<T>& q, std::ptrdiff_t columns,
                             const MatrixView<T>& b)
{
    return multiply<Plain>(trans, q, columns, b);
}

bool multiply_by_guarded_reflections(TransposeOption trans, const StoredReflections<double>& q, std::ptrdiff_t columns,
                                     const MatrixView<double>& b)
{
    return multiply<Guarded>(trans, q, columns, b);
}

template <class T>
bool form_reflected_columns(const StoredReflections<T>& q, std::ptrdiff_t columns, const MatrixView<T>& a)
{
    Panel<Plain, T> reflections(q.order, q.count);
    if (!reflections) return false;
    // Along the rows, sums over so few columns would wait for each other.
    if (a.down != 1 && columns == q.count && columns < 16 && q.order >= 8 * columns) {
        // Chosen, for instance, for 200 rows and 10 columns stored by rows; with 15 columns it
        // takes at least 120 rows.
        reflections.load(q, 0, columns);
        reflections.form(a);
        return true;
    }
    // Clears whole columns, also above the diagonal, so an R that is still needed must have been
    // copied before.
    const auto set_unit_columns = [&](std::ptrdiff_t first, std::ptrdiff_t end) {
        for_each_element(q.order, end - first, a.from(0, first), [](T& x) { x = T{}; });
        for (std::ptrdiff_t j = first; j < end; ++j) a(j, j) = one<T>;
    };
    // Columns beyond the number of reflections have no vectors to lose and can start as unit
    // columns at once.
    set_unit_columns(q.count, columns);
    for (std::ptrdiff_t end = q.count; end > 0;) {
        const std::ptrdiff_t first = (end - 1) / panel * panel;
        // The vectors must be in the panel's copy before the next line overwrites their columns.
        reflections.load(q, first, end - first);
        set_unit_columns(first, end);
        // Columns before first still hold reflections and stay out of this. For 70 reflections
        // first is 64, then 32, then 0.
        reflections.multiply(NoTranspose, columns - first, a.from(first, first));
        end = first;
    }
    return true;
}

template void reflect_column(std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t, double, const MatrixView<double>&,
                             double&);
template void factorise_by_reflections(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<double>&, Strided<double>);
template void factorise_by_reflections(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<Complex>&, Strided<Complex>);
template bool multiply_by_reflections(TransposeOption, const StoredReflections<double>&, std::ptrdiff_t,
                                      const MatrixView<double>&);
template bool multiply_by_reflections(TransposeOption, const StoredReflections<Complex>&, std::ptrdiff_t,
                                      const MatrixView<Complex>&);
template bool form_reflected_columns(const StoredReflections<double>&, std::ptrdiff_t, const MatrixView<double>&);
template bool form_reflected_columns(const StoredReflections<Complex>&, std::ptrdiff_t, const MatrixView<Complex>&);

}  // namespace xel
