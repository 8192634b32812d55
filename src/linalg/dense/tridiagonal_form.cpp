#include "linalg/dense/tridiagonal_form.hpp"

#include <cmath>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/dense/reflected_triangle.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/lines_abreast.hpp"

namespace xel {
namespace {

double largest_part(std::ptrdiff_t n, const double* x) { return extremes(n, x).largest; }
double largest_part(std::ptrdiff_t n, const Complex* x)
{
    return extremes(2 * n, reinterpret_cast<const double*>(x)).largest;
}

// x / |x|, or 1 for zero.
double phase_of(double x) { return x < 0.0 ? -1.0 : 1.0; }
Complex phase_of(Complex x)
{
    const double size = modulus(x);
    if (size == 0.0) return one<Complex>;
    // The modulus of denormalised numbers lacks digits.
    if (size < 0x1p-900) return phase_of(x * 0x1p200);
    return {x.re / size, x.im / size};
}

// The reflection P = I - u u' / h that takes a vector x to (0, ..., 0, last * phase), where phase is that of the last
// element of x.
struct Reflection {
    double scale;  // by which u is divided
    double h, last;
    double tau;  // the factor in the place of 1/h when u is divided by its last element
};

// Turns x, whose elements are not all zero, into u.
template <class T>
Reflection make_reflection(Integer n, T* x)
{
    const double scale = largest_part(n, x);
    const T phase = phase_of(x[n - 1]);
    divide(n, scale, x);
    const double squares = real_dot(n, x, x), root = std::sqrt(squares), size = modulus(x[n - 1]);
    x[n - 1] = (size + root) * phase;
    return {scale, squares + size * root, -root * scale, (size + root) / root};
}

// The power of two that holds the reduction of a lower triangle in range.
template <class T>
double scale_of_triangle(Integer n, const MatrixView<T>& a)
{
    double largest = 0.0;
    for (Integer i = 0; i < n; ++i) largest = std::max(largest, largest_part(i + 1, &a(i, 0)));
    return working_scale(largest);
}
void scale_back(Integer n, double factor, double d[], double e[])
{
    if (factor == 1.0) return;
    scale(n, 1.0 / factor, d);
    scale(n, 1.0 / factor, e);
}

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
    const double unit = scale_of_triangle(n, a);
    scale_matrix(lower_triangle, n, n, unit, a);
    const ReflectedTriangle<T> triangle(n, first, tda);
    const Integer last = n - 1;

    // Row l is reduced while it stands in the first l places of x, conjugated. Behind them x keeps the scalars of the
    // reflections and p the factors. The vectors go to the columns of the upper triangle, less their last elements.
    for (Integer l = last; l > 0; --l) {
        const T* const row = triangle.complete_row(l);
        for (Integer k = 0; k < l; ++k) x[k] = conjugate(row[k]);
        const T phase = phase_of(x[l - 1]);
        double size = modulus(x[l - 1]), tau = 0.0;
        // A NaN must not be taken for a row without elements.
        if (l > 1 && !(largest_part(l, x) <= smallest)) {
            const Reflection reflection = make_reflection(l, x);
            triangle.reflect(l, x, reflection.h, p);
            const T divisor = x[l - 1];
            for (Integer k = 0; k < l - 1; ++k) a(k, l - 1) = x[k] / divisor;
            size = reflection.last;
            tau = reflection.tau;
        } else {
            // Its factor is 0, which wouldn't hide a NaN that stood here.
            for (Integer k = 0; k < l - 1; ++k) a(k, l - 1) = T{};
        }
        e[l] = off_diagonal(size, phase, p[l]);
        x[l] = one<T> * tau;
    }
    triangle.complete_row(0);

    // The last row and column of Q are those of the unit matrix; until the other ones are formed, the row holds the
    // diagonal of T.
    for (Integer j = 0; j < last; ++j) a(last, j) = a(j, j);
    if (last > 0) form_reversed_factor<T>(last, last, last, a, Strided<const T>(x + 1));
    for (Integer j = 0; j < n; ++j) {
        d[j] = real_part(a(last, j));
        a(last, j) = a(j, last) = T{};
    }
    a(last, last) = one<T>;
    e[0] = 0.0;
    make_real(n, a, p);
    scale_back(n, unit, d, e);
}

void reduce_to_tridiagonal_form(Integer n, double* first, Integer tda, double d[], double e[])
{
    const MatrixView<double> a{first, tda};
    const double unit = scale_of_triangle(n, a);
    // The row to be reduced stands in d. In its place, from row to row, waits the diagonal of A.
    for (Integer j = 0; j < n; ++j) d[j] = std::exchange(a(n - 1, j), a(j, j));
    scale_matrix(lower_triangle, n - 1, n - 1, unit, a);
    if (unit != 1.0) scale(n, unit, d);

    const ReflectedTriangle<double> triangle(n, first, tda);
    for (Integer l = n - 1; l > 0; --l) {
        double scale = 0.0;
        e[l] = 0.0;
        if (largest_part(l, d) != 0.0) {
            const double phase = phase_of(d[l - 1]);
            const Reflection reflection = make_reflection(l, d);
            triangle.reflect(l, d, reflection.h, e);
            e[l] = reflection.last * phase;
            scale = reflection.scale / unit;
        }
        double* const next = triangle.complete_row(l - 1);
        for (Integer k = 0; k < l; ++k) {
            const double u = d[k];
            d[k] = std::exchange(next[k], a(l, k));
            a(l, k) = u * scale;
        }
    }
    e[0] = 0.0;
    scale_back(n, unit, d, e);
}

template void reduce_to_tridiagonal_form(Integer, double*, Integer, double[], double[], double*, double*);
template void reduce_to_tridiagonal_form(Integer, Complex*, Integer, double[], double[], Complex*, Complex*);

}  // namespace xel
