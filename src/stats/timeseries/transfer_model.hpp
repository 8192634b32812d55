// A series as the sum of its responses to other series and of noise that follows a seasonal model.
#pragma once

#include <algorithm>
#include <cstddef>

#include "stats/timeseries/seasonal_filter.hpp"

namespace xel::stats {

// How one of the other series acts: at once and by a single factor, or through
//     z_t = delta_1 z_{t-1} + ... + delta_p z_{t-p} + omega_0 x_{t-b} - omega_1 x_{t-b-1} - ... - omega_q x_{t-b-q},
// where x before the first observation is 0 or is estimated as well.
struct InputOrders {
    enum Kind : Integer { simple = 1, transfer = 2, transfer_with_past = 3 };
    Integer b, q, p, kind;

    std::ptrdiff_t weights() const { return kind == simple ? 1 : std::ptrdiff_t{q} + 1; }
    std::ptrdiff_t parameters() const { return kind == simple ? 1 : weights() + p; }
    std::ptrdiff_t past() const
    {
        return kind == transfer_with_past ? std::max(std::ptrdiff_t{b} + q, std::ptrdiff_t{p}) : 0;
    }
    std::ptrdiff_t kept() const { return kind == simple ? 0 : std::ptrdiff_t{b} + q + p; }  // for forecasts
    std::ptrdiff_t delay() const { return kind == simple ? 0 : b; }
    Polynomial delta(const double parameters[]) const
    {
        return {parameters + weights(), kind == simple ? 0 : std::ptrdiff_t{p}, 1};
    }
};

struct TransferModel {
    Xel_ArimaOrders noise;
    Integer input_count;
    const InputOrders* inputs;
    Integer count;  // of observations, in rows of xxy with the series to be explained behind the others
    const double* xxy;
    Integer tdxxy;
    bool estimates_constant;

    double observation(std::ptrdiff_t t, std::ptrdiff_t i) const { return xxy[t * tdxxy + i]; }
    std::ptrdiff_t differenced() const { return count - differenced_span(noise); }
    std::ptrdiff_t longest_past() const
    {
        std::ptrdiff_t longest = 0;
        for (Integer i = 0; i < input_count; ++i) longest = std::max(longest, inputs[i].past());
        return longest;
    }
    // Values of the differenced noise before the first one, which are estimated as well. An autoregression needs as
    // many values as it spans.
    std::ptrdiff_t earlier() const
    {
        return std::max({longest_past(), moving_average_span(noise), autoregressive_span(noise) - differenced()});
    }
    std::ptrdiff_t parameters() const
    {
        std::ptrdiff_t sum = coefficient_count(noise) + 1;
        for (Integer i = 0; i < input_count; ++i) sum += inputs[i].parameters();
        return sum;
    }
    std::ptrdiff_t kept() const
    {
        std::ptrdiff_t sum = differenced_span(noise) + noise.q + std::ptrdiff_t{noise.s} * noise.bigp +
                             std::max(std::ptrdiff_t{noise.p}, std::ptrdiff_t{noise.s} * noise.bigq);
        for (Integer i = 0; i < input_count; ++i) sum += inputs[i].kept();
        return sum;
    }
    double freedom() const
    {
        std::ptrdiff_t rest = differenced() - (parameters() - 1) - estimates_constant;
        for (Integer i = 0; i < input_count; ++i) rest -= inputs[i].past();
        return static_cast<double>(rest);
    }
    // The response to an input whose past stands before it, count + past() values in place.
    void respond(const InputOrders& input, const double parameters[], std::ptrdiff_t n, double x[]) const;
    // d and bigd differences of `count` values in place.
    void take_differences(double x[]) const;
};

// Where everything that is estimated stands among the unknowns: first what the residuals are linear in.
//     earlier noise | constant, simple inputs | past of inputs | weights and delta of inputs | noise model
struct UnknownLayout {
    std::ptrdiff_t constant, past, transfers, noise, count;  // where each of these begins, and the end

    explicit UnknownLayout(const TransferModel& model);
    // Calls take(input, where its parameters are, where its past is).
    template <class Take>
    void for_each_input(const TransferModel& model, const Take& take) const
    {
        std::ptrdiff_t simple_at = constant + model.estimates_constant, past_at = past, transfer_at = transfers;
        for (Integer i = 0; i < model.input_count; ++i) {
            const InputOrders& input = model.inputs[i];
            std::ptrdiff_t& at = input.kind == InputOrders::simple ? simple_at : transfer_at;
            take(i, at, past_at);
            at += input.parameters();
            past_at += input.past();
        }
    }
    // Calls take(where its coefficients are, order) for each of phi, theta, PHI and THETA.
    template <class Take>
    void for_each_noise_polynomial(const TransferModel& model, const Take& take) const
    {
        std::ptrdiff_t place = noise;
        for (const Integer order : {model.noise.p, model.noise.q, model.noise.bigp, model.noise.bigq}) {
            take(place, order);
            place += order;
        }
    }
};

}  // namespace xel::stats
