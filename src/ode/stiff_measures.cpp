/*
 * Measures errors in units of the tolerance and evaluates the solution inside a step. set_weights
 * has to come first, since weighted_norm and first_step multiply by the reciprocals it stores.
 * position_in_step serves lies_in_step and interpolate; it counts in end.h, though the step that
 * led to end.t was end.hu long.
 */
#include "ode/stiff_measures.hpp"

#include "frame/machine.hpp"
#include "ode/stiff_method.hpp"

namespace xel::ode {

Integer set_weights(Integer n, const Tolerances& tolerances, const double y[], double w[])
{
    Integer vanishing = 0;
    // Negated, so that a NaN weight is reported as well.
    for (Integer i = 0; i < n; ++i)
        if (!(tolerances.weight(i, y[i]) >= smallest)) vanishing = i + 1;
    if (vanishing == 0)
        for (std::ptrdiff_t i = 0; i < n; ++i) w[i] = 1.0 / tolerances.weight(i, y[i]);
    return vanishing;
}

double weighted_norm(WeightedNorm kind, Integer n, const double v[], const double w[], bool* cut)
{
    const double most = std::sqrt(0.5 * largest_double),
                 size = largest_of(n, [=](std::ptrdiff_t i) { return v[i] * w[i]; });
    const bool too_large = size >= most;
    if (cut != nullptr) *cut = too_large;
    if (too_large) return most;
    if (size == 0.0 || kind == WeightedNorm::largest) return size;

    // Smaller elements count as 0, since their squares would vanish.
    const double negligible = std::sqrt(smallest);
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        // Dividing by the largest element keeps the squares from overflowing: products 3 and 4
        // become 0.75 and 1, and 4 * sqrt(1.5625 / 2) = 3.54.
        const double part = v[i] / size * w[i];
        if (std::fabs(part) > negligible) sum += part * part;
    }
    return size * std::sqrt(sum / n);
}

double first_step(Integer n, double t, double tout, const double y[], const double yprime[], const double w[],
                  const Tolerances& tolerances, WeightedNorm kind)
{
    const double range = std::fabs(tout - t), size = std::max(std::fabs(t), std::fabs(tout));
    if (!(range >= 2.0 * precision * size)) return 0.0;

    double tol = 0.0;
    for (Integer i = 0; i < (tolerances.kind >= 3 ? n : 1); ++i) tol = std::max(tol, tolerances.rtol(i));
    // Without a positive relative tolerance the absolute ones are taken relative to y; where y is
    // 0 throughout, the clamp supplies the lower bound.
    if (tol <= 0.0)
        for (Integer i = 0; i < n; ++i)
            if (y[i] != 0.0) tol = std::max(tol, tolerances.atol(i) / std::fabs(y[i]));
    tol = std::clamp(tol, 100.0 * precision, 0.001);

    const double slope = weighted_norm(kind, n, yprime, w);
    // Keeps h within both sqrt(tol) * size and 1 / (sqrt(tol) * slope): tol = 0.0001, size = 1 and
    // slope = 10000 give 0.0071, where each bound is 0.01.
    const double h = 1.0 / std::sqrt(1.0 / (tol * size * size) + tol * slope * slope);
    return std::copysign(std::min(h, range), tout - t);
}

double position_in_step(const StepEnd& end, double t)
{
    return std::fabs(t - end.t) <= 100.0 * std::fabs(t) * precision ? 0.0 : (t - end.t) / end.h;
}

bool lies_in_step(const StepEnd& end, double t)
{
    const double start = end.t - end.hu * (1.0 + 100.0 * precision);
    // The product isn't positive between the two ends, whichever way the integration runs.
    return position_in_step(end, t) == 0.0 || (t - start) * (t - end.t) <= 0.0;
}

void interpolate(const StepEnd& end, Integer n, double t, Integer k, Integer method, const double correction[],
                 double y[])
{
    const double s = position_in_step(end, t);
    // The correction changed the predicted polynomial by one that is zero where the step began. Taken times 1 - s^2 its
    // derivative is zero there as well, and at the end of the step nothing changes.
    double weights[15] = {};
    Integer degree = end.order;
    if (correction != nullptr) {
        const MultistepTables& tables = tables_of(method);
        const double ratio = end.h / end.hu;
        degree += 2;
        double power = ratio;
        for (Integer j = 2; j <= degree; ++j) {
            power *= ratio;
            // The test constant cancels the one in correction. Index j - 2 comes from the factor
            // s^2, and the power of ratio converts from units of hu to those of h.
            weights[j] = tables.correction[end.order - 1][j - 2] * tables.test[end.order - 1][1] * power;
        }
    }

    std::fill_n(y, n, 0.0);
    // Horner's scheme for the derivative of order k: for k = 2 the term j = 4 gets the factor 4 *
    // 3 = 12. Above end.order only the correction contributes.
    for (Integer j = degree; j >= k; --j) {
        double factor = 1.0;  // what differentiation multiplies the term by
        for (Integer i = j; i > j - k; --i) factor *= i;
        const double* const column = j <= end.order ? end.history + j * end.stride : nullptr;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            double coefficient = column != nullptr ? column[i] : 0.0;
            if (weights[j] != 0.0) coefficient += weights[j] * correction[i];
            y[i] = s * y[i] + factor * coefficient;
        }
    }
    if (k > 0) {
        // The derivative was taken with respect to s, so each order costs a division by h.
        const double scale = std::pow(end.h, -k);
        for (std::ptrdiff_t i = 0; i < n; ++i) y[i] *= scale;
    }
}

}  // namespace xel::ode
