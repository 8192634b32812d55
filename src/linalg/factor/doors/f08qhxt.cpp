// f08qhx_f: solves a shifted system of order 1 or 2.
#include <algorithm>

#include "frame/machine.hpp"
#include "linalg/factor/small_system.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "xel/internal/f08.h"

namespace {

// Solves a system of order 1 or 2 whose matrix is ca times a, or its transpose, less a real or
// complex shift times a diagonal. The entry point forms the scaled matrix and picks the element
// type; the template subtracts the shift, solves, and scales the result to stay in range. This
// constant is the lower bound for pivots, and its reciprocal is the limit for large values.
constexpr double negligible = 2.0 * xel::smallest;

// The first argument only selects the overload by type; the real one drops the imaginary part.
double number(double, double re, double) { return re; }
Complex number(Complex, double re, double im) { return {re, im}; }

// Solves (a - diag(d) w) x = scale b, where the columns of b and x are the parts of its elements.
template <class T>
void solve(int order, double least, const double a[2][2], const double d[2], T w,
           const xel::MatrixView<const double>& b, const xel::MatrixView<double>& x, double* scale, double* xnorm,
           Integer* info)
{
    // The last column is 0 for real and 1 for complex elements, so a real system never touches a
    // second column of b or x.
    constexpr int last = xel::parts<T> - 1;
    xel::SmallSystem<T> system{order, {}, {}};
    double largest = 0.0;
    for (int i = 0; i < order; ++i) {
        for (int j = 0; j < order; ++j) system.a[i][j] = a[i][j] * xel::one<T>;
        system.a[i][i] -= d[i] * w;
        system.b[i] = number(T{}, b(i, 0), b(i, last));
        for (int j = 0; j < order; ++j) largest = std::max(largest, xel::rough_size(system.a[i][j]));
    }
    // The caller's least pivot is raised to negligible if it is smaller. info becomes 1 if the
    // matrix had to be perturbed.
    const auto outcome = system.solve(std::max(least, negligible), negligible);
    *info = outcome.perturbed;
    *scale = outcome.scale;
    *xnorm = 0.0;
    // The solution has replaced the right-hand side in system.b.
    for (int i = 0; i < order; ++i) *xnorm = std::max(*xnorm, xel::rough_size(system.b[i]));

    // The product of the matrix and x shall be in range as well.
    double factor = 1.0;
    // Dividing twice avoids the product of xnorm and largest, which could itself overflow. The
    // factor goes into scale, xnorm and x alike, so the equation still holds.
    if (*xnorm > 1.0 && largest > 1.0 && *xnorm > 1.0 / negligible / largest) factor = largest * negligible;
    *scale *= factor;
    *xnorm *= factor;
    for (int i = 0; i < order; ++i) {
        double parts[2] = {};
        xel::split(system.b[i] * factor, parts, 1);
        for (int part = 0; part <= last; ++part) x(i, part) = parts[part];
    }
}

}  // namespace

void f08qhx_f(Boolean ltrans, Integer na, Integer nw, double smin, double ca, const double a[], Integer lda, double d1,
              double d2, const double b[], Integer ldb, double wr, double wi, double x[], Integer ldx, double* scale,
              double* xnorm, Integer* info)
{
    // The transpose is only another view of a; nothing is copied.
    const xel::MatrixView<const double> stored{a, 1, lda}, matrix = ltrans ? stored.transposed() : stored;
    double product[2][2] = {};
    for (int i = 0; i < na; ++i)
        for (int j = 0; j < na; ++j) product[i][j] = ca * matrix(i, j);
    const double d[] = {d1, d2};
    // For nw = 1 wi is ignored; otherwise the two columns of b and x hold the real and the
    // imaginary parts.
    if (nw == 1) solve<double>(na, smin, product, d, wr, {b, 1, ldb}, {x, 1, ldx}, scale, xnorm, info);
    else solve<Complex>(na, smin, product, d, {wr, wi}, {b, 1, ldb}, {x, 1, ldx}, scale, xnorm, info);
}
