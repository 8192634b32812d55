// The equations for the steps of a transfer-function model's fit. The unknowns that the residuals are linear in are
// eliminated: the noise before the series by itself, since the products of its derivatives have a form of their own,
// and then the others, after the derivatives by inputs have lost what the constant can do as well.
#pragma once

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "stats/timeseries/damped_steps.hpp"
#include "stats/timeseries/earlier_noise.hpp"
#include "stats/timeseries/transfer_series.hpp"

namespace xel::stats {

class TransferEquations {
public:
    // linear: how many unknowns have a determinant that is part of the likelihood. steps receives the equations.
    TransferEquations(const TransferModel& model, const UnknownLayout& layout, const TransferSeries& series,
                      bool is_likelihood, std::ptrdiff_t linear, DampedSteps& steps);
    explicit operator bool() const { return memory_ && earlier_; }

    // Fits the unknowns before `end`, which are linear, given the others; the residuals remain. False if they have no
    // solution, as below.
    bool fit_linear(double unknowns[], std::ptrdiff_t end, double& log_determinant);
    // Of the present residuals: the determinant of the noise's covariances, to the power that makes it comparable,
    // times the sum of squares.
    double objective(const SeasonalFilter& f, double log_determinant);

    // The equations at a point that fit_linear has led to, for steps through the other unknowns.
    bool form(const double unknowns[], double squares);
    // Turns a step of the unknowns from the constant on and before `end` into one in which the derivatives by inputs
    // are whole again.
    void join(std::ptrdiff_t end, const Strided<double>& step) const;

    // The inverse of the products of all derivatives from that by the constant on. Null if the data don't tell it.
    MatrixView<const double> invert(const double unknowns[]);

private:
    void differentiate(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end);
    bool factorise_linear(const SeasonalFilter& f, std::ptrdiff_t count);
    void separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last);
    bool condition_on_start(const SeasonalFilter& f) const;
    void leave_out(const SeasonalFilter& f, std::ptrdiff_t unknown, double row[], std::ptrdiff_t diagonal);
    bool eliminate(const SeasonalFilter& f, std::ptrdiff_t end);
    void add_determinant_slopes(const SeasonalFilter& f, double squares);
    void turn_to_stable_steps(const double unknowns[]);

    // Of an unknown behind the noise before the series.
    double* row(std::ptrdiff_t unknown) const { return rows_ + (unknown - layout_.constant) * layout_.transfers; }
    double rest_of_product(const SeasonalFilter& f, std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t taken) const;

    const TransferModel& model_;
    const UnknownLayout& layout_;
    const TransferSeries& series_;
    const bool is_likelihood_;
    const std::ptrdiff_t linear_, stepped_;  // stepped_: the unknowns behind the linear ones
    const double exponent_;                  // 1 / exponent_ is the determinant's
    DampedSteps& steps_;
    EarlierNoise earlier_;

    double* solution_;  // of the linear unknowns
    double* factor_;    // a lower triangle
    double* rows_;      // of the Cholesky factor of all unknowns' products, as far as the linear ones go
    double* shares_;    // what the linear unknowns have of the derivatives by inputs: a row for each unknown
    double *slopes_, *work_;
    double* directions_;  // of steps through the coefficients of a polynomial
    const WorkArrays memory_;

    bool are_determined_ = true;  // no input does only what the constant and the past can do
};

}  // namespace xel::stats
