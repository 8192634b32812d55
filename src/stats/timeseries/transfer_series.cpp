/*
 * Computes the residuals of a transfer-function model and their derivatives by the unknowns, all
 * in one block of memory. The responses to the inputs are taken from the explained series, what is
 * left is differenced and freed of the constant, and the seasonal filter turns it into residuals.
 * Derivatives of the noise go through the same differences and filter. The const methods share
 * extended_ and noise_ as scratch space, so one object can't serve two threads at once. The
 * derivatives by the noise model start from the residuals, which must have been found at the same
 * unknowns.
 */
#include "stats/timeseries/transfer_series.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {

// The 4 series beyond the unknowns are the residuals, the derivative by the earlier noise and two
// for scratch. With constant = 3 and count = 10 there are 11: by(3) to by(9) are series 2 to 8,
// and the scratch is 9 and 10.
TransferSeries::TransferSeries(const TransferModel& model, const UnknownLayout& layout, double constant)
    : model_(model),
      layout_(layout),
      constant_(constant),
      memory_(array(series_, layout.count - layout.constant + 4,
                    2 * (model.earlier() + model.differenced()) + autoregressive_span(model.noise)),
              array(extended_, model.count + model.longest_past()), array(noise_, model.count))
{
}

// The past of an input and then its observations.
double* TransferSeries::extend(const double unknowns[], Integer i, std::ptrdiff_t past_at) const
{
    // copy_n returns the end of what it wrote, so x[0] is the first observation. The past has to
    // lie directly before it for respond to run through both.
    double* const x = std::copy_n(unknowns + past_at, model_.inputs[i].past(), extended_);
    for (std::ptrdiff_t t = 0; t < model_.count; ++t) x[t] = model_.observation(t, i);
    return extended_;
}

// noise may be noise_ itself, but not extended_, which each input overwrites.
void TransferSeries::find_noise(const double unknowns[], double noise[], const MatrixView<double>* responses) const
{
    for (std::ptrdiff_t t = 0; t < model_.count; ++t) noise[t] = model_.observation(t, model_.input_count);
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t past_at) {
        const std::ptrdiff_t past = model_.inputs[i].past();
        double* const x = extend(unknowns, i, past_at);
        model_.respond(model_.inputs[i], unknowns + at, past + model_.count, x);
        for (std::ptrdiff_t t = 0; t < model_.count; ++t) {
            noise[t] -= x[past + t];
            if (responses != nullptr) (*responses)(t, i) = x[past + t];
        }
    });
}

void TransferSeries::find_residuals(const SeasonalFilter& f, const double unknowns[]) const
{
    const FilteredSeries x = residuals();
    find_noise(unknowns, noise_, nullptr);
    model_.take_differences(noise_);
    const double mean = constant(unknowns);
    double* const w = std::copy_n(unknowns, model_.earlier(), x.y);
    // The constant is taken from the differenced values alone; the earlier ones are unknowns of
    // their own and go in unchanged.
    for (std::ptrdiff_t t = 0; t < model_.differenced(); ++t) w[t] = noise_[t] - mean;
    f.filter(x);
}

// Of an input whose observations begin at `first`. Where their differences vary by no more than the rounding errors of
// the observations, as those of dates do, they are the same: beside a constant, only these errors would be left of
// them.
void TransferSeries::take_even_differences(std::ptrdiff_t first) const
{
    // Of a value. Dates that are counted from their middle still have the errors of those in years.
    constexpr double roundings = 1000.0;
    const std::ptrdiff_t end = model_.differenced();
    const Integer times = model_.noise.d + model_.noise.bigd;
    if (times == 0 || first >= end) return model_.take_differences(noise_);
    // Found before differencing, which overwrites the values that the errors are measured by.
    const std::ptrdiff_t largest =
        first + index_of_largest(model_.count - first, Strided<const double>(noise_ + first));
    // A difference can double the error of its terms, hence a factor of 2 each time: with d = 1
    // and bigd = 1 it is 4.
    const double errors = std::ldexp(roundings * precision * std::fabs(noise_[largest]), times);
    model_.take_differences(noise_);
    const auto [least, most] = std::minmax_element(noise_ + first, noise_ + end);
    // One value may be too high by the error and another too low, so the spread may reach twice
    // the error. Written with a negation, the test leaves the differences as they are if a NaN
    // comes up.
    if (!(*most - *least <= 2.0 * errors)) return;
    const double middle = 0.5 * (*least + *most);
    std::fill(noise_ + first, noise_ + end, std::fabs(middle) <= errors ? 0.0 : middle);
}

// The derivative by an unknown that adds this, some steps later, to the response. is_input: it is the input itself.
void TransferSeries::put_delayed(const SeasonalFilter& f, const double response[], std::ptrdiff_t past,
                                 std::ptrdiff_t steps, double sign, const FilteredSeries& x, bool is_input) const
{
    // The minus is there because responses are subtracted from the noise. With past = 0 and steps
    // = 2 the first two values are 0 and the third is -sign * response[0]; with past = 3, t = 0
    // already reads response[1].
    for (std::ptrdiff_t t = 0; t < model_.count; ++t)
        noise_[t] = past + t >= steps ? -sign * response[past + t - steps] : 0.0;
    if (is_input) take_even_differences(steps);
    else model_.take_differences(noise_);
    std::fill_n(x.y, model_.earlier(), 0.0);
    std::copy_n(noise_, model_.differenced(), x.y + model_.earlier());
    f.filter(x);
}

void TransferSeries::differentiate(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end) const
{
    if (layout_.constant > 0) {
        const FilteredSeries x = by_earlier_noise();
        std::fill_n(x.y, f.length(), 0.0);
        x.y[0] = 1.0;
        f.filter(x);
    }
    if (model_.estimates_constant && layout_.constant < end) {
        const FilteredSeries x = by(layout_.constant);
        std::fill_n(x.y, f.length(), 0.0);
        std::fill_n(x.y + model_.earlier(), model_.differenced(), -1.0);
        f.filter(x);
    }
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t past_at) {
        const InputOrders& input = model_.inputs[i];
        const std::ptrdiff_t past = input.past(), n = past + model_.count;
        // The response to a 1 in the first past value is found once; a 1 that stands k places
        // later gives the same response k steps later.
        if (past > 0 && past_at < end) {
            std::fill_n(extended_, n, 0.0);
            extended_[0] = 1.0;
            model_.respond(input, unknowns + at, n, extended_);
            for (std::ptrdiff_t k = 0; k < past; ++k) put_delayed(f, extended_, past, k, 1.0, by(past_at + k));
        }
        if (at >= end) return;
        extend(unknowns, i, past_at);
        const Polynomial delta = input.delta(unknowns + at);
        delta.divide(n, extended_);
        // The signs are those of the model: omega_0 adds and the other weights subtract. With b =
        // 2 and q = 1 the input divided by delta enters 2 steps late with +1 and 3 steps late with
        // -1.
        for (std::ptrdiff_t k = 0; k < input.weights(); ++k)
            put_delayed(f, extended_, past, input.delay() + k, k == 0 ? 1.0 : -1.0, by(at + k), delta.order == 0);
        if (delta.order == 0) return;
        // The division was done in place, so the input has to be set up again. delta_k multiplies
        // the response k steps back, and its effect runs on through the recursion: hence the
        // response, divided by delta once more.
        extend(unknowns, i, past_at);
        model_.respond(input, unknowns + at, n, extended_);
        delta.divide(n, extended_);
        for (std::ptrdiff_t k = 1; k <= delta.order; ++k)
            put_delayed(f, extended_, past, k, 1.0, by(at + input.weights() + k - 1));
    });
}

void TransferSeries::differentiate_noise_model(const SeasonalFilter& f) const
{
    f.differentiate(residuals(), scratch(0), scratch(1), [&](std::ptrdiff_t k, const FilteredSeries& found) {
        const FilteredSeries x = by(layout_.noise + k);
        // a and f alone are filled; y of these series isn't set.
        std::copy_n(found.a, f.length(), x.a);
        std::copy_n(found.f, f.start_length(), x.f);
    });
}

}  // namespace xel::stats
