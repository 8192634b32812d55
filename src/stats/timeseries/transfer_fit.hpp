// Estimates a transfer-function model by least squares or by maximum likelihood. The noise before the series, the
// constant and what else is linear is fitted at each trial, so that steps lead through the other unknowns alone:
// variable projection (Golub and Pereyra 1973). With that noise the likelihood is exact (Ljung and Box 1979). Steps are
// those of damped_steps.hpp, and with a likelihood, whose top always has a stable noise model, those through the noise
// model's coefficients are those of stable_steps.hpp.
//
// Stages: start (are the given values stable?), then by turns evaluate (the objective) and advance (a step that lowers
// it), and find_errors and finish at the end. The verdicts of advance, in their order:
//   leaves_edge     the search has converged on the edge of what is stable, and a little inside the objective is lower:
//                   it goes on from there
//   has_ended       nothing is left to do: the end. After max_iter steps that is XE_ITER_FAIL_NIT.
//   form            the linear unknowns have no solution: XE_SOLUTION_FAIL_CONV
// and of each trial, until the damping is as strong as can be, which is the end as well unless it leaves_edge:
//   find_step       no solution: more damping
//   keep_stable     a polynomial isn't stable: more damping for its own coefficients
//   fit_linear      no solution: more damping
//   objective       not lower: more damping
//   has_converged   the step is taken, and this tells whether it was the last one
#pragma once

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "stats/timeseries/transfer_equations.hpp"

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
    explicit operator bool() const { return memory_ && steps_ && series_ && equations_; }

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
    const Integer* series() const { return inputs_; }

private:
    Integer start();
    Integer evaluate();
    Integer advance();

    bool take_off_edge(double unknowns[]);
    bool leaves_edge();
    bool has_ended() const;
    bool find_step();
    Integer keep_stable(const double unknowns[]);
    bool has_converged(double objective) const;
    void take_step(double log_determinant);

    void name_parameters();
    void copy_parameters();

    bool is_likelihood() const { return rules_.criterion != Xel_LeastSquares; }
    bool squares_are_in_range(const SeasonalFilter& f) const;
    bool seasons_are_told() const;

    const TransferModel& model_;
    const FitRules& rules_;
    double* const parameters_;
    const UnknownLayout layout_;
    const TransferSeries series_;
    const std::ptrdiff_t linear_;   // unknowns whose determinant is part of the likelihood
    const std::ptrdiff_t stepped_;  // the unknowns behind the linear ones, which steps lead through
    DampedSteps steps_;             // through them
    TransferEquations equations_;

    double *unknowns_, *trial_, *change_;
    double *noise_, *work_;
    Integer *kinds_, *inputs_;
    std::ptrdiff_t* places_;  // of the parameters among the unknowns; -1 for a fixed constant
    const WorkArrays memory_;

    double log_determinant_ = 0.0;
    bool converged_ = false, ended_ = false, step_is_whole_ = true;
};

}  // namespace xel::stats
