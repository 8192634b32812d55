// Estimates a transfer-function model by least squares or by maximum likelihood: steps of Gauss and Newton, damped
// after Marquardt, with the exact sum of squares of the noise (Box and Jenkins' backward forecasts, as unknowns of
// their own).
#pragma once

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "stats/timeseries/transfer_model.hpp"

namespace xel::stats {

struct FitRules {
    Xel_LikelihoodCriterion criterion;
    Integer max_iter;
    double damping, damping_factor, convergence;
    double margin;  // within which a coefficient may lie on the boundary of what is stable
};

struct FitProgress {
    Integer iteration;
    double squares, objective;
};

class TransferFit {
public:
    // parameters: of the noise, of each input, and the constant; they are read now and kept up to date.
    TransferFit(const TransferModel& model, const FitRules& rules, double parameters[]);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Calls report(progress) at each iteration. XE_NOERROR, or why it ended early; after XE_ARIMA_TEST_FAILED or
    // XE_DELTA_TEST_FAILED at the start there are no results.
    template <class Report>
    Integer run(const Report& report)
    {
        Integer outcome = start();
        while (outcome == XE_NOERROR && !ended_) {
            outcome = evaluate();
            if (outcome != XE_NOERROR) break;
            if (progress.iteration <= rules_.max_iter) report(progress);
            outcome = advance();
        }
        return outcome;
    }
    // The unknowns that are linear alone, with all others as they are.
    Integer fit_linear_part();

    FitProgress progress{-1, 0.0, 0.0};

    // Standard deviations and correlations, of which those of a fixed constant are 0. False if the data don't tell
    // them.
    bool find_errors(double sd[], const MatrixView<double>& correlations);
    // The last ones of the residuals, as many as differences.
    void copy_residuals(double to[]) const;
    // The responses to the inputs, the noise, and what forecasts need, of which there are model.kept() values.
    void finish(const MatrixView<double>& responses, double noise[], double state[]);

    // For each parameter that is estimated: what it is (1 phi, 2 theta, 3 PHI, 4 THETA, 5 simple, 6 omega, 7 delta, 8
    // the constant), and of which input, from 1 on.
    const Integer* kinds() const { return kinds_; }
    const Integer* series() const { return series_; }

private:
    Integer start();
    Integer evaluate();
    Integer advance();

    void name_parameters();
    Integer test(const double unknowns[]);
    SeasonalFilter filter(const double unknowns[]) const
    {
        return {model_.noise, unknowns + layout_.noise, model_.earlier() + model_.differenced()};
    }
    // 0 for the residuals, then their derivatives by each unknown, then scratch.
    FilteredSeries column(const SeasonalFilter& f, std::ptrdiff_t j) const
    {
        return f.series(columns_ + j * f.memory());
    }
    double constant(const double unknowns[]) const
    {
        return model_.estimates_constant ? unknowns[layout_.constant] : parameters_[model_.parameters() - 1];
    }

    double* extend(const double unknowns[], Integer i, std::ptrdiff_t past_at) const;
    void put(const SeasonalFilter& f, double noise[], std::ptrdiff_t j) const;
    void put_delayed(const SeasonalFilter& f, const double base[], std::ptrdiff_t past, std::ptrdiff_t steps,
                     double sign, std::ptrdiff_t j) const;
    void find_noise(const double unknowns[], double noise[], const MatrixView<double>* responses) const;
    void put_residuals(const SeasonalFilter& f, const double unknowns[]) const;
    void put_derivatives(const SeasonalFilter& f, const double unknowns[], std::ptrdiff_t end, double shares[]);

    void separate(const SeasonalFilter& f, std::ptrdiff_t end, std::ptrdiff_t first, std::ptrdiff_t last,
                  double shares[]);
    void join(const double shares[], std::ptrdiff_t end, const Strided<double>& step) const;
    bool condition_on_start(const SeasonalFilter& f) const;
    void ensure_lowest_point(const SeasonalFilter& f);
    void form_products(const SeasonalFilter& f, std::ptrdiff_t first, std::ptrdiff_t end, double matrix[]) const;
    void form_equations(const SeasonalFilter& f, std::ptrdiff_t end, double matrix[], double right_side[]) const;
    bool refit_linear(double unknowns[], std::ptrdiff_t end, double& log_determinant);
    bool squares_are_in_range(const SeasonalFilter& f) const;
    bool find_step();
    void add_determinant_slopes(const SeasonalFilter& f);
    double objective(const SeasonalFilter& f, double squares, double log_determinant);
    void copy_parameters();
    bool is_likelihood() const { return rules_.criterion != Xel_LeastSquares; }

    const TransferModel& model_;
    const FitRules& rules_;
    double* const parameters_;
    const UnknownLayout layout_;
    const std::ptrdiff_t linear_;  // unknowns whose determinant is part of the likelihood
    const double exponent_;        // 1 / exponent_ is the determinant's

    double *unknowns_, *trial_, *right_side_, *step_;
    double *equations_, *factor_;  // lower triangles
    // What the linear unknowns have of the derivatives by inputs, in the equations and while a trial is refitted: a row
    // for each unknown. And the squared lengths by which steps are damped, those of the whole derivatives unless their
    // level is most of them.
    double *shares_, *trial_shares_, *damped_;
    double *columns_, *extended_, *noise_, *slopes_, *work_;
    Integer *kinds_, *series_;
    std::ptrdiff_t* places_;  // of the parameters among the unknowns; -1 for a fixed constant
    const WorkArrays memory_;

    double damping_ = 0.0, log_determinant_ = 0.0;
    std::ptrdiff_t active_ = 0;  // unknowns of the present equations
    bool has_evaluated_ = false, converged_ = false, ended_ = false;
    bool are_determined_ = true;  // no input does only what the constant and the past can do
};

}  // namespace xel::stats
