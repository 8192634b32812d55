// The series that a transfer-function model has at given unknowns: its residuals, and their derivatives.
#pragma once

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "stats/timeseries/transfer_model.hpp"

namespace xel::stats {

class TransferSeries {
public:
    // A constant that isn't estimated keeps its value.
    TransferSeries(const TransferModel& model, const UnknownLayout& layout, double constant);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    SeasonalFilter filter(const double unknowns[]) const
    {
        return {model_.noise, unknowns + layout_.noise, model_.earlier() + model_.differenced()};
    }
    double constant(const double unknowns[]) const
    {
        return model_.estimates_constant ? unknowns[layout_.constant] : constant_;
    }
    // What is left of the explained series, and the responses to the others.
    void find_noise(const double unknowns[], double noise[], const MatrixView<double>* responses) const;

    void find_residuals(const SeasonalFilter& f, const double unknowns[]) const;
    // By the unknowns before `end`, which is the end of a group, but the coefficients of the noise model. Of the values
    // before the series only the first one has its own: the others' are delays of it.
    void differentiate(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end) const;
    // By the coefficients of the noise model, from the residuals.
    void differentiate_noise_model(const SeasonalFilter& f) const;

    FilteredSeries residuals() const { return series(0); }
    FilteredSeries by_earlier_noise() const { return series(1); }
    FilteredSeries by(std::ptrdiff_t unknown) const { return series(unknown - layout_.constant + 2); }
    FilteredSeries scratch(std::ptrdiff_t i) const { return by(layout_.count + i); }  // of two

private:
    FilteredSeries series(std::ptrdiff_t j) const
    {
        const std::ptrdiff_t n = model_.earlier() + model_.differenced();
        double* const y = series_ + j * (2 * n + autoregressive_span(model_.noise));
        return {y, y + n, y + 2 * n};
    }
    double* extend(const double unknowns[], Integer i, std::ptrdiff_t past_at) const;
    void take_even_differences(std::ptrdiff_t first) const;
    void put_delayed(const SeasonalFilter& f, const double response[], std::ptrdiff_t past, std::ptrdiff_t steps,
                     double sign, const FilteredSeries& x, bool is_input = false) const;

    const TransferModel& model_;
    const UnknownLayout& layout_;
    const double constant_;
    double *series_, *extended_, *noise_;
    const WorkArrays memory_;
};

}  // namespace xel::stats
