// Least-squares polynomials as Chebyshev series, by orthogonal polynomials on the given points (G. E. Forsythe, and
// C. W. Clenshaw and J. G. Hayes).
#include "fitting/chebyshev_series.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/workspace.hpp"

namespace xel::fitting {
namespace {

// The next orthogonal polynomial from the one of degree i and the one before it: p is replaced by (2 t - alpha) p - beta
// previous, and previous by p.
void advance(double*& p, double*& previous, std::ptrdiff_t i, double alpha, double beta)
{
    const auto coefficient = [&](std::ptrdiff_t j) { return j <= i ? p[std::max(j, -j)] : 0.0; };
    for (std::ptrdiff_t j = 0; j <= i; ++j) {
        const double mirrored = j == 0 && i == 0 ? 0.0 : coefficient(j - 1);
        previous[j] = (mirrored + coefficient(j + 1)) - alpha * p[j] - beta * previous[j];
    }
    previous[i + 1] = 1.0;
    std::swap(p, previous);
}

// The power of 2 that brings the largest of m numbers near to 1, where its square exists.
int shift_to_one(std::ptrdiff_t m, const double* x)
{
    double largest = 0.0;
    for (std::ptrdiff_t r = 0; r < m; ++r) largest = std::max(largest, std::fabs(x[r]));
    return largest > 0.0 && largest < HUGE_VAL ? -std::ilogb(largest) : 0;
}

}  // namespace

bool fit_series(std::ptrdiff_t m, std::ptrdiff_t degrees, const double* x, const double* y, const double* weights,
                double* a, std::ptrdiff_t stride, double* rms)
{
    double *weight, *residual, *t, *q, *p, *previous;
    const WorkArrays memory(array(weight, m), array(residual, m), array(t, m), array(q, m), array(p, degrees + 1),
                            array(previous, degrees + 1));
    if (!memory) return false;

    const double first = x[0], last = x[m - 1];
    const int weight_shift = shift_to_one(m, weights), shift = shift_to_one(m, y);
    for (std::ptrdiff_t r = 0; r < m; ++r) {
        weight[r] = std::scalbn(weights[r], weight_shift);
        residual[r] = weight[r] * std::scalbn(y[r], shift);
        t[r] = ((x[r] - first) - (last - x[r])) / (last - first);
    }
    std::fill_n(p, degrees + 1, 0.0);
    std::fill_n(previous, degrees + 1, 0.0);
    p[0] = 1.0;

    double last_norm = 0.0;
    for (std::ptrdiff_t i = 0; i < degrees; ++i) {
        double norm = 0.0, projection = 0.0, moment = 0.0;
        for (std::ptrdiff_t r = 0; r < m; ++r) {
            q[r] = weight[r] * series_value(p, i, p[i], ChebyshevPoint(t[r]));
            norm += q[r] * q[r];
            projection += q[r] * residual[r];
            moment += t[r] * q[r] * q[r];
        }
        const double c = projection / norm;
        double squares = 0.0;
        for (std::ptrdiff_t r = 0; r < m; ++r) {
            residual[r] -= c * q[r];
            squares += residual[r] * residual[r];
        }
        rms[i] = i + 1 < m ? std::sqrt(squares / static_cast<double>(m - i - 1)) : 0.0;

        double* const row = a + i * stride;
        for (std::ptrdiff_t j = 0; j < degrees; ++j)
            row[j] = (i > 0 ? row[j - stride] : 0.0) + (j <= i ? c * p[j] : 0.0);
        if (i + 1 < degrees) advance(p, previous, i, 2.0 * moment / norm, i > 0 ? norm / last_norm : 0.0);
        last_norm = norm;
    }
    for (std::ptrdiff_t i = 0; i < degrees; ++i) {
        rms[i] = std::scalbn(rms[i], -shift - weight_shift);
        for (std::ptrdiff_t j = 0; j <= i; ++j) a[i * stride + j] = std::scalbn(a[i * stride + j], -shift);
    }
    return true;
}

}  // namespace xel::fitting
