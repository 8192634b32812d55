// Method of Gill and Murray (1974): Newton-type methods for unconstrained and linearly constrained optimization.
#include "linalg/dense/modified_cholesky.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel {

static std::ptrdiff_t row_start(std::ptrdiff_t i) { return i * (i - 1) / 2; }

Integer factorise_modified(Integer n, double& tolerance, double l[], double d[])
{
    const double beside = extremes(row_start(n), l).largest, diagonal = extremes(n, d).largest;
    const double beta2 = std::max({diagonal, beside / n, tolerance});
    const double bound = std::max(tolerance, tolerance * std::max(diagonal, beside));

    Integer raised_row = 0;
    double most_raised = 0.0;
    for (Integer j = 0; j < n; ++j) {
        // In rows still to come, l holds L D.
        double* const row = l + row_start(j);
        double pivot = d[j];
        for (Integer m = 0; m < j; ++m) {
            const double product = row[m];
            row[m] = product / d[m];
            pivot -= product * row[m];
        }
        if (!(pivot >= bound)) {
            const double raised = std::max(std::fabs(pivot), bound), difference = raised - pivot;
            pivot = raised;
            if (!(difference < most_raised)) {
                most_raised = difference;
                raised_row = j + 1;
            }
        }
        double largest = 0.0;
        for (Integer i = j + 1; i < n; ++i) {
            double* const later = l + row_start(i);
            later[j] -= dot(j, row, later);
            largest = std::max(largest, std::fabs(later[j]));
        }
        const double square = largest * largest;
        d[j] = std::max(pivot, std::isfinite(square) ? square * (1.0 / beta2) : largest * (largest / beta2));
    }
    tolerance = bound;
    return raised_row;
}

void solve_modified(Integer n, const double l[], const double d[], const double b[], double x[])
{
    for (Integer i = 0; i < n; ++i) x[i] = b[i] - dot(i, l + row_start(i), x);
    for (Integer i = 0; i < n; ++i) x[i] /= d[i];
    for (Integer i = n - 1; i > 0; --i) axpy(i, -x[i], l + row_start(i), x);
}

}  // namespace xel
