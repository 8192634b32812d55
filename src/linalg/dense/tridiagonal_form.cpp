#include "linalg/dense/tridiagonal_form.hpp"

#include <utility>

#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {
namespace {

// The off-diagonal element that the reduction leaves in T, and the factor of a basis vector that makes it real.
double off_diagonal(double size, double phase, double&) { return size * phase; }
double off_diagonal(double size, Complex phase, Complex& factor)
{
    factor = conjugate(phase);
    return size;
}

// Multiplies the columns of Q by the products of the factors.
void make_real(Integer, const MatrixView<double>&, const double*) {}
void make_real(Integer n, const MatrixView<Complex>& q, Complex* factor)
{
    factor[0] = one<Complex>;
    for (Integer j = 1; j < n; ++j) factor[j] = factor[j - 1] * factor[j];
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 1; j < n; ++j) q(i, j) *= factor[j];
}

}  // namespace

template <class T>
void reduce_to_tridiagonal_form(Integer n, T* first, Integer tda, double d[], double e[], T* x, T* p)
{
    const MatrixView<T> a{first, tda};
    const Integer last = n - 1;

    // Row l is reduced while it stands in the first l places of x, conjugated. Behind them x keeps the scalars of the
    // reflections and p the factors. The vectors go to the columns of the upper triangle, less their last elements.
    for (Integer l = last; l > 0; --l) {
        for (Integer k = 0; k < l; ++k) x[k] = conjugate(a(l, k));
        const T phase = phase_of(x[l - 1]);
        double size = size_of(x[l - 1]), tau = 0.0;
        // A NaN must not be taken for a row without elements.
        if (l > 1 && !(largest_part(l, x) <= smallest)) {
            const Reflection reflection = make_reflection(l, x);
            reflect_both_sides(l, first, tda, x, reflection.h, p);
            const T divisor = x[l - 1];
            for (Integer k = 0; k < l - 1; ++k) a(k, l - 1) = x[k] / divisor;
            size = reflection.last;
            tau = reflection.tau;
        }
        e[l] = off_diagonal(size, phase, p[l]);
        x[l] = one<T> * tau;
    }

    // The last row and column of Q are those of the unit matrix; until they are, the row holds the diagonal of T.
    for (Integer j = 0; j < last; ++j) a(last, j) = a(j, j);
    if (last > 0) form_reversed_factor<T>(last, last, last, a, Strided<const T>(x + 1));
    for (Integer j = 0; j < n; ++j) {
        d[j] = real_part(a(last, j));
        a(last, j) = a(j, last) = T{};
    }
    a(last, last) = one<T>;
    e[0] = 0.0;
    make_real(n, a, p);
}

void reduce_to_tridiagonal_form(Integer n, double* a, Integer tda, double d[], double e[])
{
    const auto row = [&](Integer i) { return a + std::ptrdiff_t{i} * tda; };
    // The row to be reduced stands in d. In its place, from row to row, waits the diagonal of A.
    for (Integer j = 0; j < n; ++j) d[j] = std::exchange(row(n - 1)[j], row(j)[j]);
    for (Integer l = n - 1; l > 0; --l) {
        double scale = 0.0;
        e[l] = 0.0;
        if (largest_part(l, d) != 0.0) {
            const double phase = phase_of(d[l - 1]);
            const Reflection reflection = make_reflection(l, d);
            reflect_both_sides(l, a, tda, d, reflection.h, e);
            e[l] = reflection.last * phase;
            scale = reflection.scale;
        }
        for (Integer k = 0; k < l; ++k) {
            const double u = d[k];
            d[k] = std::exchange(row(l - 1)[k], row(l)[k]);
            row(l)[k] = u * scale;
        }
    }
    e[0] = 0.0;
}

template void reduce_to_tridiagonal_form(Integer, double*, Integer, double[], double[], double*, double*);
template void reduce_to_tridiagonal_form(Integer, Complex*, Integer, double[], double[], Complex*, Complex*);

}  // namespace xel
