/*
 * Turns an input into its response in place, differences a series, and lays out the unknowns of
 * the fit with the linear ones first.
 */
#include "stats/timeseries/transfer_model.hpp"

#include "stats/timeseries/differencing.hpp"

namespace xel::stats {

void TransferModel::respond(const InputOrders& input, const double parameters[], std::ptrdiff_t n, double x[]) const
{
    const std::ptrdiff_t delay = input.delay(), weights = input.weights();
    // Backwards, since the sum reads inputs at t and before from the array that it overwrites.
    for (std::ptrdiff_t t = n; t-- > 0;) {
        double sum = 0.0;
        for (std::ptrdiff_t j = 0; j < weights && delay + j <= t; ++j)
            sum += (j == 0 ? parameters[j] : -parameters[j]) * x[t - delay - j];
        x[t] = sum;
    }
    input.delta(parameters).divide(n, x);
}

void TransferModel::take_differences(double x[]) const
{
    std::ptrdiff_t length = count;
    for (Integer i = 0; i < noise.d; ++i) length = difference(length, 1, x);
    for (Integer i = 0; i < noise.bigd; ++i) length = difference(length, noise.s, x);
}

UnknownLayout::UnknownLayout(const TransferModel& model) : constant(model.earlier())
{
    // With 3 earlier values, an estimated constant and one simple input, past becomes 3 + 1 + 1 =
    // 5.
    past = constant + model.estimates_constant;
    std::ptrdiff_t pasts = 0, others = 0;
    for (Integer i = 0; i < model.input_count; ++i) {
        const InputOrders& input = model.inputs[i];
        if (input.kind == InputOrders::simple) ++past;
        else others += input.parameters();
        pasts += input.past();
    }
    transfers = past + pasts;
    noise = transfers + others;
    count = noise + coefficient_count(model.noise);
}

}  // namespace xel::stats
