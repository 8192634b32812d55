// A minimum of a smooth function of many variables, from its first derivatives and with a few vectors of storage: a
// memoryless quasi-Newton method with a diagonal preconditioner and restarts. P. E. Gill and W. Murray,
// Conjugate-gradient methods for large-scale nonlinear optimization, Stanford University, 1979.
//
// Each iteration searches along -H g. H, the inverse Hessian, is that of a diagonal, updated by the steps of the cycle
// together and by the last one. After a search the first of these applies:
//     begin           the search failed, and x has outgrown its units: the run begins anew in others, but three times
//                     at most
//     look_again      the search failed, or all has_converged. So the run ends, unless a last look (last_look.hpp)
//                     finds a lower point: then it goes on, the first time with a new diagonal (start_anew)
//     starts_cycle    steps fall off, or there were as many as variables: the next direction forgets the cycle
//     else            the cycle goes on
//
//     ConjugateGradients solver(problem, options, monitor);
//     if (!solver) return report.out_of_memory();
//     const Integer code = solver.run();      and problem has handed the solution back
#pragma once

#include "frame/workspace.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "optim/small/last_look.hpp"
#include "optim/small/scaled_problem.hpp"
#include "optim/smooth/sizes.hpp"
#include "optim/smooth/step_search.hpp"

namespace xel::optim {

class ConjugateGradients {
public:
    // The options are those in force; iter and nf are put into them.
    ConjugateGradients(ScaledProblem& problem, Xel_Optim_Options& options, const Monitor& monitor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Returns XE_NOERROR or how else it ended: XE_USER_STOP, XE_GRAD_TOO_SMALL (at the start), XW_TOO_MANY_ITER,
    // XW_STEP_BOUND_TOO_SMALL, XW_NO_IMPROVEMENT, XE_DERIV_ERRORS (the function rises where its gradient says that it
    // falls), or the status of an output that failed.
    Integer run();
    // The last report of a run once more, as the monitor wants it now: for results that have changed since.
    void report_solution(Integer code) { report(true, code); }

private:
    // A step and the change of the gradient on it: what they tell about the Hessian.
    struct Secant {
        double *s, *y;
        double curvature;  // y's
    };

    Integer begin();
    Integer iterate();
    Integer search();
    StepSearch new_search() const;
    bool has_converged() const;
    bool look_again(Integer& code);
    void start_anew();
    void learn();
    void update_diagonal();
    bool starts_cycle() const;
    void find_direction();
    void update(const Secant& step, const double hy[], const double w[], double hw[]) const;
    void report(bool is_last, Integer code = 0);
    void print_solution(Integer code) const;
    void trace_iteration() const;
    void trace_vector(const char* heading, const double v[]) const;

    bool output_failed() const { return monitor_.output->status != 0; }
    double noise() const { return options_.f_prec * size_from_one(f_); }
    double negligible_fall() const { return options_.optim_tol * size_from_one(f_); }
    bool traces() const { return options_.debug && options_.iter >= options_.debug_iter; }

    ScaledProblem& problem_;
    const std::ptrdiff_t n_;
    double *const x_, *const g_;
    double& f_;
    Xel_Optim_Options& options_;
    const Monitor& monitor_;

    LastLook look_;
    double old_f_ = 0.0, x_norm_ = 0.0, g_norm_ = 0.0, p_norm_ = 0.0;
    double slope_ = 0.0, old_slope_ = 0.0;  // along p, at the end and at the start of a step
    double step_ = 0.0, step_length_ = 0.0;
    bool was_cut_ = false;  // the last step was as long as steps may be, by no limit of the caller's
    double callers_step_length_ = 0.0;

    // A cycle begins with a step of its own; it ends after n steps, or when they fall off.
    Integer cycle_ = 0;  // steps in it
    double cycle_f_ = 0.0, last_fall_ = 0.0, worth_ = 0.05;

    Secant last_{}, sum_{};  // the last step, and those of the cycle together
    double *diagonal_ = nullptr, *p_ = nullptr;
    double *old_g_ = nullptr, *old_x_ = nullptr, *trial_g_ = nullptr;
    double *hg_ = nullptr, *hy_ = nullptr, *hsum_ = nullptr;  // the inverse Hessian times g, last_.y and sum_.y
    const WorkArrays memory_;
};

}  // namespace xel::optim
