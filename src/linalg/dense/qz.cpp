#include "linalg/dense/qz.hpp"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>

#include "linalg/dense/range_scale.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/spread_matrix.hpp"

namespace xel {
namespace {

double largest_element(Integer n, const MatrixView<double>& m) { return norm_of<double>(MaxAbsValue, {m, n, n}); }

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

Integer solve_pencil(const Pencil& given, double tolerance, Complex alpha[], double beta[], Integer sweeps[])
{
    const Integer n = static_cast<Integer>(given.n);
    const SpreadMatrix<double> a(n, n, given.a), b(n, n, given.b), v(given.v_rows(), given.v_rows(), given.v);
    const Pencil pencil{n, a.view(), b.view(), v.view(), given.wants_vectors};
    const double norm_a = largest_element(n, pencil.a), norm_b = largest_element(n, pencil.b);
    if (!std::isfinite(norm_a) || !std::isfinite(norm_b)) {
        constexpr double nan = std::numeric_limits<double>::quiet_NaN();
        std::fill_n(alpha, n, Complex{nan, nan});
        std::fill_n(beta, n, nan);
        std::fill_n(sweeps, n, 0);
        return n;
    }
    // Powers of two keep the products of some elements in range.
    const double scale_a = range_scale(norm_a, 0x1p-200, 0x1p200);
    const double scale_b = range_scale(norm_b, 0x1p-200, 0x1p200);
    scale_matrix(whole_matrix, n, n, scale_a, pencil.a);
    scale_matrix(whole_matrix, n, n, scale_b, pencil.b);

    reduce_pencil(pencil);
    const Integer unreduced = iterate_qz(pencil, tolerance, sweeps);
    find_eigenvalues(pencil, alpha, beta);
    const bool finds_vectors = pencil.wants_vectors && unreduced == 0;
    if (finds_vectors) find_eigenvectors(pencil, alpha, beta);

    scale_matrix(whole_matrix, n, n, 1.0 / scale_a, pencil.a);
    if (!finds_vectors) scale_matrix(whole_matrix, n, n, 1.0 / scale_b, pencil.b);
    for (Integer k = 0; k < n; ++k) unscale_eigenvalue(scale_a, scale_b, alpha[k], beta[k]);
    return unreduced;
}

}  // namespace xel
