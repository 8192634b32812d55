/*
 * Solves systems with a shifted tridiagonal matrix by elimination that may exchange neighbouring
 * rows. factorise has to come first: it overwrites the caller's arrays with the factors and a
 * record of the exchanges, which solve replays on y and suitable_perturbation measures. A singular
 * matrix still gets its factors; it is solve that has to deal with a bad pivot.
 */
#include "linalg/factor/tridiagonal_lu.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel {

void TridiagonalLu::factorise(double lambda, double tolerance) const
{
    double *const a = diagonal, *const b = above, *const c = multiplier, *const d = second_above;
    tolerance = std::max(tolerance, precision);
    // The last row has no neighbour to change places with, so its flag is free for this result. n
    // must be at least 1.
    Integer& first_negligible = exchanged[n - 1];
    first_negligible = 0;
    a[0] -= lambda;
    if (n == 1) {
        first_negligible = a[0] == 0.0;
        return;
    }

    // Candidates for a pivot are compared relative to the sizes of their rows.
    double scale = std::fabs(a[0]) + std::fabs(b[1]);
    for (Integer k = 0; k < n - 1; ++k) {
        const bool has_next = k < n - 2;
        a[k + 1] -= lambda;
        const double next_scale = std::fabs(c[k + 1]) + std::fabs(a[k + 1]) + (has_next ? std::fabs(b[k + 2]) : 0.0);
        const double pivot = a[k] == 0.0 ? 0.0 : std::fabs(a[k]) / scale;
        const double next_pivot = c[k + 1] == 0.0 ? 0.0 : std::fabs(c[k + 1]) / next_scale;
        exchanged[k] = next_pivot > pivot;
        if (has_next) d[k + 2] = 0.0;
        if (exchanged[k]) {
            // With a[k] = 1, b[k + 1] = 7, c[k + 1] = 2 and a[k + 1] = 4, factor is 0.5, the pivot
            // becomes 2 and a[k + 1] becomes 7 - 0.5 * 4 = 5.
            const double factor = a[k] / c[k + 1];
            a[k] = std::exchange(c[k + 1], factor);
            const double next = a[k + 1];
            a[k + 1] = b[k + 1] - factor * next;
            b[k + 1] = next;
            if (has_next) {
                d[k + 2] = b[k + 2];
                b[k + 2] = -factor * d[k + 2];
            }
        } else {
            // After an exchange the old row k lives on in row k + 1, so its scale is kept there.
            scale = next_scale;
            // Skipping a zero also avoids 0 / 0 when the pivot is zero too.
            if (c[k + 1] != 0.0) {
                c[k + 1] /= a[k];
                a[k + 1] -= c[k + 1] * b[k + 1];
            }
        }
        if (std::max(pivot, next_pivot) <= tolerance && first_negligible == 0) first_negligible = k + 1;
    }
    if (std::fabs(a[n - 1]) <= scale * tolerance && first_negligible == 0) first_negligible = n;
}

Integer TridiagonalLu::solve(System system, double perturbation, double y[]) const
{
    const auto divide = [&](Integer k, double top) {
        // growth has the sign of the pivot, which thus moves away from zero: p, p + g, p + 3g, p +
        // 7g.
        double pivot = diagonal[k], growth = std::copysign(perturbation, pivot);
        for (;;) {
            const auto [quotient, failed] = safe_quotient(top, pivot);
            y[k] = quotient;
            if (!failed) return true;
            if (perturbation == 0.0) return false;
            pivot += growth;
            growth *= 2.0;
        }
    };

    if (system == whole)
        for (Integer k = 1; k < n; ++k) {
            if (exchanged[k - 1]) std::swap(y[k - 1], y[k]);
            y[k] -= multiplier[k] * y[k - 1];
        }
    if (system != transposed) {
        for (Integer k = n - 1; k >= 0; --k) {
            double top = y[k];
            if (k < n - 1) top -= above[k + 1] * y[k + 1];
            if (k < n - 2) top -= second_above[k + 2] * y[k + 2];
            if (!divide(k, top)) return k + 1;
        }
        return 0;
    }
    for (Integer k = 0; k < n; ++k) {
        double top = y[k];
        if (k > 0) top -= above[k] * y[k - 1];
        if (k > 1) top -= second_above[k] * y[k - 2];
        if (!divide(k, top)) return k + 1;
    }
    // The steps of L are transposed in backward order, so each subtraction precedes its exchange.
    for (Integer k = n - 1; k > 0; --k) {
        y[k - 1] -= multiplier[k] * y[k];
        if (exchanged[k - 1]) std::swap(y[k - 1], y[k]);
    }
    return 0;
}

double TridiagonalLu::suitable_perturbation() const
{
    double largest = 0.0;
    for (Integer k = 0; k < n; ++k) {
        largest = std::max(largest, std::fabs(diagonal[k]));
        if (k > 0) largest = std::max(largest, std::fabs(above[k]));
        if (k > 1) largest = std::max(largest, std::fabs(second_above[k]));
    }
    // solve takes 0 as a ban on changing pivots, so a product that is zero or underflows is
    // replaced.
    return largest * precision == 0.0 ? precision : largest * precision;
}

}  // namespace xel
