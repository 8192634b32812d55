#include "linalg/dense/qz.hpp"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>

#include "linalg/dense/range_scale.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/spread_matrix.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

double largest_element(Integer n, const MatrixView<double>& m) { return norm_of<double>(MaxAbsValue, {m, n, n}); }

// Unknowns and equations in very different units: the iteration would lose the small ones among the rounding errors of
// the large ones. Powers of two bring the rows, then the columns, to like sizes, which changes no eigenvalue; columns
// receives those of the unknowns. Returns false, and changes nothing, where the sizes are alike.
bool bring_to_like_units(const Pencil& pencil, double norm_a, double norm_b, double rows[], double columns[])
{
    constexpr double alike = 0x1p-8;  // about two digits are lost up to here
    const std::ptrdiff_t n = pencil.n;
    const MatrixView<double>&a = pencil.a, &b = pencil.b;
    const auto size = [&](std::ptrdiff_t i, std::ptrdiff_t j) {
        return std::max(norm_a > 0.0 ? std::fabs(a(i, j)) / norm_a : 0.0,
                        norm_b > 0.0 ? std::fabs(b(i, j)) / norm_b : 0.0);
    };
    double smallest = 1.0;
    const auto factor_for = [&](double largest) {
        if (largest == 0.0) return 1.0;
        smallest = std::min(smallest, largest);
        return std::ldexp(1.0, std::min(-std::ilogb(largest), 1000));
    };

    std::fill_n(columns, n, 0.0);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < n; ++j) largest = std::max(largest, size(i, j));
        rows[i] = factor_for(largest);
        for (std::ptrdiff_t j = 0; j < n; ++j) columns[j] = std::max(columns[j], size(i, j) * rows[i]);
    }
    std::transform(columns, columns + n, columns, factor_for);
    if (smallest >= alike) return false;

    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            a(i, j) = a(i, j) * rows[i] * columns[j];
            b(i, j) = b(i, j) * rows[i] * columns[j];
        }
    return true;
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

Integer solve_pencil(const Pencil& given, double tolerance, Complex alpha[], double beta[], Integer sweeps[])
{
    const Integer n = static_cast<Integer>(given.n);
    const SpreadMatrix<double> a(n, n, given.a), b(n, n, given.b), v(given.v_rows(), given.v_rows(), given.v);
    const Pencil pencil{n, a.view(), b.view(), v.view(), given.wants_vectors};
    double norm_a = largest_element(n, pencil.a), norm_b = largest_element(n, pencil.b);
    if (!std::isfinite(norm_a) || !std::isfinite(norm_b)) {
        constexpr double nan = std::numeric_limits<double>::quiet_NaN();
        std::fill_n(alpha, n, Complex{nan, nan});
        std::fill_n(beta, n, nan);
        std::fill_n(sweeps, n, 0);
        return n;
    }
    // The eigenvalues come later.
    double *const rows = beta, *const columns = &alpha->re;
    const bool has_new_units = bring_to_like_units(pencil, norm_a, norm_b, rows, columns);
    if (has_new_units) {
        norm_a = largest_element(n, pencil.a);
        norm_b = largest_element(n, pencil.b);
    }
    // Powers of two keep the products of some elements in range.
    const double scale_a = range_scale(norm_a, 0x1p-200, 0x1p200);
    const double scale_b = range_scale(norm_b, 0x1p-200, 0x1p200);
    scale_matrix(whole_matrix, n, n, scale_a, pencil.a);
    scale_matrix(whole_matrix, n, n, scale_b, pencil.b);

    reduce_pencil(pencil);
    // All that follows combines the columns of V, and so the eigenvectors will have the units of the given pencil.
    for (std::ptrdiff_t i = 0; has_new_units && i < pencil.v_rows(); ++i) scale(n, columns[i], row(pencil.v, i, 0));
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
