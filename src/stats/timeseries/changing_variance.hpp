// Series whose variance follows their past: h_t = alpha_0 + sum of the terms of alpha_i and e_{t-i} + sum beta_j
// h_{t-j}, where e_t is normal with mean 0 and variance h_t.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "random/standard_normal.hpp"
#include "xel/types.h"

namespace xel::stats {

// What the term of one shock contributes, with its derivatives.
struct ShockEffect {
    double term, by_alpha, by_gamma, by_shock;
};

// Three ways in which rises and falls may count differently: the term of one shock, whose square alone may be out of
// range; what is expected of it while only its variance is known; and what stands for one before the series begins,
// where the variance is h.
struct ShiftedShocks {  // alpha (e + gamma)^2
    static double term(double alpha, double gamma, double e) { return alpha * (e + gamma) * (e + gamma); }
    static double expected(double alpha, double gamma, double h) { return alpha * (h + gamma * gamma); }
    static ShockEffect effect(double alpha, double gamma, double e)
    {
        const double moved = e + gamma, square = moved * moved, slope = 2.0 * alpha * moved;
        return {alpha * square, square, slope, slope};
    }
    static ShockEffect before(double alpha, double, double h) { return {alpha * h, h, 0.0, 0.0}; }
};
struct ScaledShocks {  // alpha (|e| + gamma e)^2
    static double term(double alpha, double gamma, double e)
    {
        const double size = std::fabs(e) + gamma * e;
        return alpha * size * size;
    }
    static double expected(double alpha, double gamma, double h) { return alpha * (1.0 + gamma * gamma) * h; }
    static ShockEffect effect(double alpha, double gamma, double e)
    {
        const double size = std::fabs(e) + gamma * e, slope = 2.0 * alpha * size;
        return {alpha * (size * size), size * size, slope * e, slope * (e < 0.0 ? gamma - 1.0 : gamma + 1.0)};
    }
    static ShockEffect before(double alpha, double gamma, double h)
    {
        const double mean = (1.0 + gamma * gamma) * h;
        return {alpha * mean, mean, 2.0 * alpha * gamma * h, 0.0};
    }
};
struct HeavierFalls {  // alpha e^2, or (alpha + gamma) e^2 for e < 0
    static double term(double alpha, double gamma, double e) { return (e < 0.0 ? alpha + gamma : alpha) * e * e; }
    static double expected(double alpha, double gamma, double h) { return (alpha + 0.5 * gamma) * h; }
    static ShockEffect effect(double alpha, double gamma, double e)
    {
        const double square = e * e, weight = e < 0.0 ? alpha + gamma : alpha;
        return {weight * square, square, e < 0.0 ? square : 0.0, 2.0 * weight * e};
    }
    static ShockEffect before(double alpha, double, double h) { return {alpha * h, h, 0.0, 0.0}; }
};

struct VarianceModel {
    Integer p, q;         // how many variances and shocks count
    const double* theta;  // alpha_0, ..., alpha_q, beta_1, ..., beta_p
    double gamma;

    // Shock(i) gives the term of the shock i steps ago, variance(j) the variance j steps ago.
    template <class Shock, class Variance>
    double next(const Shock& shock, const Variance& variance) const
    {
        double h = theta[0];
        for (Integer i = 1; i <= q; ++i) h += shock(i);
        for (Integer j = 1; j <= p; ++j) h += theta[q + j] * variance(j);
        return h;
    }
};

// XE_NOERROR for a variance; else the coefficients don't make one, or it is out of range.
inline Integer fault_of_variance(double h)
{
    if (!(h > 0.0)) return XE_BAD_PARAM;
    return std::isfinite(h) ? XE_NOERROR : XE_OVERFLOW_LIKELY;
}

// The expected variances of the steps after a series of num >= max(p, q) values. Ends with the first fault.
template <class Shocks>
Integer forecast_variances(const VarianceModel& model, Integer num, const double variances[], const double shocks[],
                           Integer steps, double forecasts[])
{
    for (std::ptrdiff_t k = 0; k < steps; ++k) {
        forecasts[k] = model.next(
            [&](Integer i) {
                return i <= k ? Shocks::expected(model.theta[i], model.gamma, forecasts[k - i])
                              : Shocks::term(model.theta[i], model.gamma, shocks[num + k - i]);
            },
            [&](Integer j) { return j <= k ? forecasts[k - j] : variances[num + k - j]; });
        if (const Integer fault = fault_of_variance(forecasts[k]); fault != XE_NOERROR) return fault;
    }
    return XE_NOERROR;
}

// Draws num >= p + q + 1 values. The state holds the last p + q + 1 of them and then of their variances, latest first.
// Ends with the first fault, and then the state stays.
template <class Shocks>
Integer draw_series(const VarianceModel& model, Integer num, double state[], double variances[], double series[])
{
    const std::ptrdiff_t kept = std::ptrdiff_t{model.p} + model.q + 1;
    random::Generator& generator = random::this_thread_generator();
    for (std::ptrdiff_t t = 0; t < num; ++t) {
        variances[t] = model.next(
            [&](Integer i) {
                return Shocks::term(model.theta[i], model.gamma, i <= t ? series[t - i] : state[i - t - 1]);
            },
            [&](Integer j) { return j <= t ? variances[t - j] : state[kept + j - t - 1]; });
        if (const Integer fault = fault_of_variance(variances[t]); fault != XE_NOERROR) return fault;
        series[t] = std::sqrt(variances[t]) * random::standard_normal(generator);
    }
    std::reverse_copy(series + num - kept, series + num, state);
    std::reverse_copy(variances + num - kept, variances + num, state + kept);
    return XE_NOERROR;
}

}  // namespace xel::stats
