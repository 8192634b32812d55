// One step of the stiff engine: prediction, Newton's method for the corrector, the test of the local error, and the
// choice of the next order and step size.
#pragma once

#include "ode/stiff_engine.hpp"
#include "ode/stiff_method.hpp"

namespace xel::ode {

enum class StepEnding : Integer {
    under_way = 0,  // f or the matrix is needed
    success = 1,
    error_tests = -1,
    no_convergence = -2,
    stopped = -3,
    no_residual = -4,
    singular_matrix = -5,
};

class StiffStep {
public:
    StiffStep(const StiffCall& call, Xel_Stiff_State& s)
        : call_(call),
          s_(s),
          at_(call.vectors),
          settings_(call.settings),
          n_(call.neq),
          history_(call.yhist, call.neqmax, call.neq),
          tables_(tables_of(s.method))
    {
    }

    // Begins at order 1 with a step of size h, from the solution y with the derivative yprime.
    void start(double h);
    // begin and take_... return what is needed next, or none when the step is over; the record's step_result tells how.
    StiffRequest begin();
    StiffRequest take_slopes();
    StiffRequest take_column();
    StiffRequest take_matrix();

    // Changes the size of the next step, whatever its limits.
    void set_size(double h);
    // The least size of a step, but for the last one before tcrit.
    double shortest() const;
    double norm(const double v[]) const { return weighted_norm(WeightedNorm{s_.norm}, n_, v, at_.weights); }

private:
    // What a formula suggests: how large the error would be, and how many times longer the next step may be.
    struct Choice {
        double error, ratio;
    };

    StiffRequest end(StepEnding ending);
    StiffRequest predict(bool new_matrix);
    StiffRequest form_matrix();
    StiffRequest form_from(const KeptJacobian& jacobian);
    StiffRequest perturb();
    void leave_out_resting(const MatrixView<double>& p, double states[]) const;
    double rounding_of_corrections(const MatrixView<double>& p, double terms[]) const;
    bool is_beyond_fold(double stiffness) const;
    bool is_amount_below_zero() const;
    bool uses_old_jacobian() const;
    bool is_outdated_jacobian();
    StiffRequest correct();
    bool is_good_enough() const;
    void solve();
    bool shrinks(double change);
    void apply_correction();
    void estimate_rate(double change);
    bool has_converged(double change) const;
    StiffRequest give_up_iteration(StepEnding reason);
    StiffRequest shorten(StepEnding reason);
    StiffRequest test_error();
    bool is_at_jump() const;
    bool enlarge_first_step(double error);
    StiffRequest reject(double error);
    StiffRequest accept(double error);
    void limit_growth();
    void choose_next(double error, bool may_raise);
    Choice choice(double error, Integer order, double caution) const;
    Choice same_order(double error) const;
    Choice lower_order() const;
    Choice higher_order() const;
    void limit_and_rescale(double ratio, Integer last_column);
    void rescale(double ratio, Integer last_column);
    void set_order(Integer order);
    void retreat();

    double hl() const { return s_.h * s_.l0; }
    const double* test() const { return tables_.test[s_.order - 1]; }
    const double* weights_of_order() const { return tables_.correction[s_.order - 1]; }

    const StiffCall& call_;
    Xel_Stiff_State& s_;  // kept from step to step
    const StiffVectors at_;
    const StiffSettings& settings_;
    const std::ptrdiff_t n_;
    const MultistepHistory history_;
    const MultistepTables& tables_;
};

}  // namespace xel::ode
