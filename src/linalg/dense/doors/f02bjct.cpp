// f02bjc: all eigenvalues and, on request, all eigenvectors of A x = lambda B x with general real matrices.
#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>

#include "frame/report.hpp"
#include "linalg/dense/qz.hpp"
#include "linalg/dense/range_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "xel/f02.h"

namespace {

double largest_element(Integer n, const xel::MatrixView<double>& m)
{
    return xel::norm_of<double>(MaxAbsValue, {m, n, n});
}

void multiply(Integer n, double factor, const xel::MatrixView<double>& m)
{
    if (factor != 1.0) xel::for_each_element(n, n, m, [=](double& x) { x *= factor; });
}

// alpha and beta for A and B divided by their powers of two. Where one of them would leave the range of normalised
// numbers, both get a common factor: only their quotient counts.
void unscale_eigenvalue(double scale_a, double scale_b, Complex& alpha, double& beta)
{
    if (scale_a == 1.0 && scale_b == 1.0) return;
    const int a = -std::ilogb(scale_a), b = -std::ilogb(scale_b);
    int lowest = INT_MAX, highest = INT_MIN;
    const auto consider = [&](double x, int exponent) {
        if (x == 0.0) return;
        lowest = std::min(lowest, std::ilogb(x) + exponent);
        highest = std::max(highest, std::ilogb(x) + exponent);
    };
    consider(alpha.re, a);
    consider(alpha.im, a);
    consider(beta, b);
    if (lowest > highest) return;
    const int common = std::min(std::max(0, -1022 - lowest), 1023 - highest);
    alpha = {std::ldexp(alpha.re, a + common), std::ldexp(alpha.im, a + common)};
    beta = std::ldexp(beta, b + common);
}

}  // namespace

void f02bjc(Integer n, double a[], Integer tda, double b[], Integer tdb, double tol, Complex alfa[], double beta[],
            Boolean wantv, double v[], Integer tdv, Integer iter[], XelError* fail)
{
    const xel::Report report("f02bjc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n) ||
        (wantv && !report.spans("tdv", tdv, "n", n)))
        return;

    const xel::Pencil pencil{n, {a, tda}, {b, tdb}, {v, tdv}, wantv != 0};
    const double norm_a = largest_element(n, pencil.a), norm_b = largest_element(n, pencil.b);
    if (!std::isfinite(norm_a) || !std::isfinite(norm_b)) {
        constexpr double nan = std::numeric_limits<double>::quiet_NaN();
        std::fill_n(alfa, n, Complex{nan, nan});
        std::fill_n(beta, n, nan);
        std::fill_n(iter, n, 0);
        return report.errnum(n).error<XE_ITERATIONS_QZ>(n);
    }
    // Powers of two keep the products of some elements in range.
    const double scale_a = xel::range_scale(norm_a, 0x1p-200, 0x1p200);
    const double scale_b = xel::range_scale(norm_b, 0x1p-200, 0x1p200);
    multiply(n, scale_a, pencil.a);
    multiply(n, scale_b, pencil.b);

    xel::reduce_pencil(pencil);
    const Integer unreduced = xel::iterate_qz(pencil, tol, iter);
    xel::find_eigenvalues(pencil, alfa, beta);
    const bool finds_vectors = pencil.wants_vectors && unreduced == 0;
    if (finds_vectors) xel::find_eigenvectors(pencil, alfa, beta);

    multiply(n, 1.0 / scale_a, pencil.a);
    if (!finds_vectors) multiply(n, 1.0 / scale_b, pencil.b);
    for (Integer k = 0; k < n; ++k) unscale_eigenvalue(scale_a, scale_b, alfa[k], beta[k]);
    if (unreduced > 0) return report.errnum(unreduced).error<XE_ITERATIONS_QZ>(unreduced);
    report.success();
}
