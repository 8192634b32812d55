/*
 * Removes from the covariances of the explained variables what the given ones account for, and
 * scales the rest to correlations. The given block is factorised in work, the cross products are
 * solved against that factor, and their inner products are subtracted from p. Singular given
 * variables end this before any subtraction.
 */
#include "stats/regression/partial_correlation.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {
namespace {

// What rounding errors leave of a variance that others explain in full: those of the correlations given, too.
bool is_rounding_error(double left, double whole, Integer others) { return left <= 256.0 * others * precision * whole; }

}  // namespace

PartialOutcome correlate_partially(const Roles& roles, const MatrixView<const double>& r, const MatrixView<double>& p,
                                   double work[])
{
    const Integer nx = roles.count(given), ny = roles.count(explained);
    double *const xx = work, *const xy = work + std::ptrdiff_t{nx} * (nx + 1) / 2;
    // Only the upper triangle of r may be read, so the indices are put in order first.
    const auto element = [&](Integer i, Integer j) { return r(std::min(i, j), std::max(i, j)); };
    roles.for_each(given, [&](std::ptrdiff_t x, Integer j) {
        double* const column = xx + x * (x + 1) / 2;
        roles.for_each(given, [&](std::ptrdiff_t other, Integer i) {
            if (other <= x) column[other] = element(i, j);
        });
        roles.for_each(explained, [&](std::ptrdiff_t y, Integer i) { xy[y * nx + x] = element(i, j); });
    });
    roles.for_each(explained, [&](std::ptrdiff_t y, Integer j) {
        roles.for_each(explained, [&](std::ptrdiff_t other, Integer i) {
            if (other <= y) p(other, y) = element(i, j);
        });
    });

    PartialOutcome outcome;
    // xx = U' U. The variance of each given variable beyond the ones before it is a square on the diagonal of U.
    outcome.singular = factorise_packed(UpperTriangle, nx, xx) != 0;
    // The squared length of column i of U is the variance that variable i had at first, so the
    // test needs no copy of it.
    for (Integer i = 0; i < nx && !outcome.singular; ++i) {
        const double* const column = xx + std::ptrdiff_t{i} * (i + 1) / 2;
        outcome.singular = is_rounding_error(column[i] * column[i], dot(i + 1, column, column), nx);
    }
    if (outcome.singular) return outcome;
    solve_packed_triangle(UpperTriangle, Transpose, NotUnitTriangular, nx, ny, xx, xy, nx);

    const auto product = [&](std::ptrdiff_t i, std::ptrdiff_t j) { return dot(nx, xy + i * nx, xy + j * nx); };
    for (Integer j = 0; j < ny; ++j) {
        // The diagonal is reduced last in its column, so the full variance is kept for the
        // comparison. A variance pushed below 0 also counts as a rounding error, which keeps the
        // square roots valid.
        const double whole = p(j, j);
        for (Integer i = 0; i <= j; ++i) p(i, j) -= product(i, j);
        if (is_rounding_error(p(j, j), whole, nx)) {
            p(j, j) = 0.0;
            outcome.no_variance = true;
        }
    }
    // A variance of 0 gets the root 1, which avoids a division by 0. With variances 0.64 and 0.36
    // and covariance 0.24, the correlation is 0.24 / 0.8 / 0.6 = 0.5.
    const auto root = [&](Integer i) { return p(i, i) == 0.0 ? 1.0 : std::sqrt(p(i, i)); };
    for (Integer j = 0; j < ny; ++j)
        for (Integer i = 0; i < j; ++i) {
            // The covariance must be saved beneath the diagonal before the correlation replaces it
            // above.
            p(j, i) = p(i, j);
            const double correlation = p(i, j) / root(i) / root(j);
            if (std::fabs(correlation) > 1.0) outcome.beyond_one = true;
            p(i, j) = std::clamp(correlation, -1.0, 1.0);
        }
    return outcome;
}

}  // namespace xel::stats
