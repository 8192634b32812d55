/*
 * Carries series forward by recursion, reading values before the first step from a saved state.
 * One routine gives both forecasts and, without a state, the weights of a single error;
 * add_variances turns such weights into variances. Responses to an input are found on their own,
 * from its future values and the last ones kept.
 */
#include "stats/timeseries/forecasts.hpp"

#include <algorithm>

namespace xel::stats {

// Each pointer is built from the one before, so the members must stay declared in this order. With
// s = 12, p = 2 and bigq = 1, residuals stands max(2, 12) = 12 places after seasonal.
NoiseState::NoiseState(const Xel_ArimaOrders& o, const double state[])
    : differences(state),
      undoing(differences + std::ptrdiff_t{o.s} * o.bigp),
      seasonal(undoing + differenced_span(o)),
      residuals(seasonal + std::max(std::ptrdiff_t{o.p}, std::ptrdiff_t{o.s} * o.bigq))
{
}

void forecast_noise(const Xel_ArimaOrders& o, const double coefficients[], double constant, const NoiseState* state,
                    Integer steps, double forecasts[], double work[])
{
    const double *const phi = coefficients, *const theta = phi + o.p, *const seasonal_phi = theta + o.q,
                        *const seasonal_theta = seasonal_phi + o.bigp;
    const std::ptrdiff_t season = o.s;
    double *const u = work, *const a = work + steps;
    // Element t of a series that goes on from its last values; before these, or without any, it is 0.
    const auto at = [](const double* next, const double* last_end, std::ptrdiff_t t) {
        if (t >= 0) return next[t];
        // last_end stands just past the last value, so t = -1 gives the latest one.
        return last_end != nullptr ? last_end[t] : 0.0;
    };
    const double* const w_end = state != nullptr ? state->undoing : nullptr;
    const double* const u_end = state != nullptr ? state->residuals : nullptr;
    const double* const a_end = state != nullptr ? state->residuals + o.q : nullptr;
    for (std::ptrdiff_t t = 0; t < steps; ++t) {
        // Without a state a single error of 1 enters at step 0. With p = 1, phi = 0.5 and constant
        // 0, u becomes 1, 0.5, 0.25, and d = 1 then sums this to 1, 1.5, 1.75.
        a[t] = state == nullptr && t == 0 ? 1.0 : 0.0;
        u[t] = a[t];
        for (std::ptrdiff_t k = 1; k <= o.p; ++k) u[t] += phi[k - 1] * at(u, u_end, t - k);
        for (std::ptrdiff_t k = 1; k <= o.q; ++k) u[t] -= theta[k - 1] * at(a, a_end, t - k);
        double w = u[t] + constant;
        for (std::ptrdiff_t k = 1; k <= o.bigp; ++k)
            w += seasonal_phi[k - 1] * (at(forecasts, w_end, t - k * season) - constant);
        for (std::ptrdiff_t k = 1; k <= o.bigq; ++k) w -= seasonal_theta[k - 1] * at(u, u_end, t - k * season);
        forecasts[t] = w;
    }
    // The differences taken last are undone first.
    const double* before = state != nullptr ? state->undoing : nullptr;
    for (std::ptrdiff_t level = 0; level < std::ptrdiff_t{o.bigd} + o.d; ++level) {
        const std::ptrdiff_t lag = level < o.bigd ? season : 1;
        // Steps must rise, since forecasts[t - lag] has to be undone already. Each level uses up
        // lag values of the state.
        for (std::ptrdiff_t t = 0; t < steps; ++t)
            forecasts[t] += at(forecasts, before != nullptr ? before + lag : nullptr, t - lag);
        if (before != nullptr) before += lag;
    }
}

void add_variances(double variance, Integer steps, const double weights[], double sums[])
{
    double squares = 0.0;
    for (Integer t = 0; t < steps; ++t) {
        // Weights 1 and 1.5 with variance 2 add 2 and then 2 (1 + 2.25) = 6.5.
        squares += weights[t] * weights[t];
        sums[t] += variance * squares;
    }
}

void forecast_response(const InputOrders& input, const double parameters[], const double state[], Integer steps,
                       const Strided<const double>& future, const Strided<double>& responses)
{
    const std::ptrdiff_t delay = input.delay(), weights = input.weights(), lag = delay + weights - 1;
    const Polynomial delta = input.delta(parameters);
    const double *const last_inputs = state + lag, *const last_responses = last_inputs + delta.order;
    for (std::ptrdiff_t t = 0; t < steps; ++t) {
        double sum = 0.0;
        for (std::ptrdiff_t j = 0; j < weights; ++j) {
            // At its least s is -lag, the first input in state. With delay 1 and parameters 2 and
            // 0.5 for the weights, the inputs give 2 x[t-1] - 0.5 x[t-2].
            const std::ptrdiff_t s = t - delay - j;
            const double x = s >= 0 ? future[s] : last_inputs[s];
            sum += j == 0 ? parameters[0] * x : -parameters[j] * x;
        }
        for (std::ptrdiff_t k = 1; k <= delta.order; ++k)
            sum += delta.c[k - 1] * (t >= k ? responses[t - k] : last_responses[t - k]);
        responses[t] = sum;
    }
}

}  // namespace xel::stats
