// Forecasts from a seasonal model and from transfer functions.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "stats/timeseries/transfer_model.hpp"

namespace xel::stats {

// What a seasonal model remembers of a series, as TransferFit::finish leaves it: each pointer stands at its first
// value.
struct NoiseState {
    const double* differences;  // s bigp of them
    const double* undoing;      // what takes the differences back
    const double* seasonal;     // the last max(p, s bigq) values behind the seasonal polynomials
    const double* residuals;    // q of them

    NoiseState(const Xel_ArimaOrders& orders, const double state[]);
};

// The next `steps` values, given c, the mean of the differences. Without a state: the weights with which an error
// enters the values from its own time on. work has 2 steps elements.
void forecast_noise(const Xel_ArimaOrders& orders, const double coefficients[], double constant,
                    const NoiseState* state, Integer steps, double forecasts[], double work[]);

// Adds what an error of this variance at the first step, and one like it at each later step, does to the variances,
// given those weights.
void add_variances(double variance, Integer steps, const double weights[], double sums[]);

// The response to the next values of an input, of which state holds the last b + q and then the last p responses.
void forecast_response(const InputOrders& input, const double parameters[], const double state[], Integer steps,
                       const Strided<const double>& future, const Strided<double>& responses);

}  // namespace xel::stats
