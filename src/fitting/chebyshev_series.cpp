// Least-squares polynomials as Chebyshev series, by orthogonal polynomials on the given points (G. E. Forsythe, and
// C. W. Clenshaw and J. G. Hayes).
#include "fitting/chebyshev_series.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "fitting/band_factor.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {
namespace {

// The data of a fit, in a form in which all squares exist, and where its results go.
struct SeriesFit {
    std::ptrdiff_t m, degrees;
    const double *t, *y, *weight;
    double* a;
    std::ptrdiff_t stride;
    double* rms;

    double* series(std::ptrdiff_t i) const { return a + i * stride; }
    // Stores the root mean square for degree i, from the length of the vector of residuals.
    void store_rms(std::ptrdiff_t i, double length) const
    {
        rms[i] = i + 1 < m ? length / std::sqrt(static_cast<double>(m - i - 1)) : 0.0;
    }
};

// The next orthogonal polynomial from the one of degree i and the one before it: p is replaced by (2 t - alpha)
// p - beta previous, and previous by p.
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
template <class Numbers>
int shift_to_one(std::ptrdiff_t m, Numbers x)
{
    double largest = 0.0;
    for (std::ptrdiff_t r = 0; r < m; ++r) largest = std::max(largest, std::fabs(x[r]));
    return largest > 0.0 && largest < HUGE_VAL ? -std::ilogb(largest) : 0;
}

// Returns false where a heavy point stands on a zero of one of the polynomials, so that its weight multiplies rounding
// errors. What the weights amount to for that polynomial is then small beside the largest one, which is near to 1.
bool fit_by_orthogonal_polynomials(const SeriesFit& fit, double* residual, double* q, double* p, double* previous)
{
    constexpr double least_weight = 1e-8;
    const std::ptrdiff_t m = fit.m, degrees = fit.degrees;
    const double *const t = fit.t, *const weight = fit.weight;
    for (std::ptrdiff_t r = 0; r < m; ++r) residual[r] = weight[r] * fit.y[r];
    std::fill_n(p, degrees + 1, 0.0);
    std::fill_n(previous, degrees + 1, 0.0);
    p[0] = 1.0;

    double last_norm = 0.0;
    for (std::ptrdiff_t i = 0; i < degrees; ++i) {
        double norm = 0.0, plain_norm = 0.0, projection = 0.0, moment = 0.0;
        for (std::ptrdiff_t r = 0; r < m; ++r) {
            const double value = series_value(p, i, p[i], ChebyshevPoint(t[r]));
            q[r] = weight[r] * value;
            plain_norm += value * value;
            norm += q[r] * q[r];
            projection += q[r] * residual[r];
            moment += t[r] * q[r] * q[r];
        }
        if (!(norm > least_weight * least_weight * plain_norm && norm < HUGE_VAL)) return false;
        const double c = projection / norm;
        double squares = 0.0;
        for (std::ptrdiff_t r = 0; r < m; ++r) {
            residual[r] -= c * q[r];
            squares += residual[r] * residual[r];
        }
        fit.store_rms(i, std::sqrt(squares));

        double* const row = fit.series(i);
        for (std::ptrdiff_t j = 0; j < degrees; ++j)
            row[j] = (i > 0 ? row[j - fit.stride] : 0.0) + (j <= i ? c * p[j] : 0.0);
        if (i + 1 < degrees) advance(p, previous, i, 2.0 * moment / norm, i > 0 ? norm / last_norm : 0.0);
        last_norm = norm;
    }
    return true;
}

// Fits by plane rotations, which take any weights, but more time and memory.
Integer fit_by_rotations(const SeriesFit& fit)
{
    const std::ptrdiff_t degrees = fit.degrees;
    BandFactor factor = {degrees, degrees, 1, nullptr, nullptr, nullptr};
    const WorkArrays memory(array(factor.r, degrees, degrees), array(factor.z, degrees), array(factor.row, degrees));
    if (!memory) return XE_ALLOC_FAIL;

    factor.clear();
    double length = 0.0;  // of the residuals, whose squares may be out of range
    for (std::ptrdiff_t r = 0; r < fit.m; ++r) {
        const double t = fit.t[r], weight = fit.weight[r];
        double before = t, polynomial = 1.0;  // T_-1 and T_0; the latter counts half in a series
        for (std::ptrdiff_t j = 0; j < degrees; ++j) {
            factor.row[j] = (j == 0 ? 0.5 : 1.0) * weight * polynomial;
            before = std::exchange(polynomial, 2.0 * t * polynomial - before);
        }
        double rest = weight * fit.y[r];
        factor.add_row(0, degrees, &rest);
        length = std::hypot(length, rest);
    }
    // The leading part of the triangle is that of the lower degrees.
    for (std::ptrdiff_t i = degrees - 1; i >= 0; --i) {
        fit.store_rms(i, length);
        length = std::hypot(length, factor.z[i]);
        BandFactor leading = factor;
        leading.n = i + 1;
        leading.z = fit.series(i);
        std::fill_n(std::copy_n(factor.z, i + 1, leading.z), degrees - i - 1, 0.0);
        if (!(factor.r[i * degrees] < HUGE_VAL) || !leading.solve()) return XE_ILLCOND;
    }
    return XE_NOERROR;
}

}  // namespace

Integer fit_series(std::ptrdiff_t m, std::ptrdiff_t degrees, const double* x, const double* y, Weights weights,
                   double* a, std::ptrdiff_t stride, double* rms)
{
    double *t, *value, *weight, *residual, *q, *p, *previous;
    const WorkArrays memory(array(t, m), array(value, m), array(weight, m), array(residual, m), array(q, m),
                            array(p, degrees + 1), array(previous, degrees + 1));
    if (!memory) return XE_ALLOC_FAIL;

    const double first = x[0], last = x[m - 1];
    const int weight_shift = shift_to_one(m, weights), shift = shift_to_one(m, y);
    for (std::ptrdiff_t r = 0; r < m; ++r) {
        t[r] = ((x[r] - first) - (last - x[r])) / (last - first);
        value[r] = std::scalbn(y[r], shift);
        weight[r] = std::scalbn(weights[r], weight_shift);
    }
    const SeriesFit fit = {m, degrees, t, value, weight, a, stride, rms};
    if (!fit_by_orthogonal_polynomials(fit, residual, q, p, previous)) {
        const Integer code = fit_by_rotations(fit);
        if (code != XE_NOERROR) return code;
    }
    for (std::ptrdiff_t i = 0; i < degrees; ++i) {
        rms[i] = std::scalbn(rms[i], -shift - weight_shift);
        for (std::ptrdiff_t j = 0; j <= i; ++j) a[i * stride + j] = std::scalbn(a[i * stride + j], -shift);
    }
    return XE_NOERROR;
}

}  // namespace xel::fitting
