// A minimum of a smooth function of variables with simple bounds, from its values and its first and second derivatives:
// Newton's method with a factorisation that keeps the Hessian positive-definite, and directions of negative curvature
// where it isn't. P. E. Gill and W. Murray, Newton-type methods for unconstrained and linearly constrained
// optimization, Math. Programming 7, 1974.
//
// iterate() factorises the Hessian over the free variables, finds a direction and takes the first that applies:
//     search            the Hessian isn't positive-definite, the last step had no room, or the minimum is_far
//     look_at_bounds    some variables are held, and these haven't been looked at since the last step
//     search            it hasn't converged
//     look_at_bounds    it has
// search() holds the variables that reached a bound. Where it fails it has converged, unless a step should have been
// seen: then it holds those beside a bound that left it no room, or that is XW_COND_MIN.
// look_at_bounds() takes the first that applies:
//     explore_marked    all has converged, but some variables are held for no clear reason
//     release           a held variable clearly should be free
//     iterate           it hasn't converged
//     success           it has
//
//     GradientFunction function(problem, true);
//     ModifiedNewton solver(function, problem, hessfun, options, monitor);
//     if (!function || !solver) return report.out_of_memory();
//     const Integer code = solver.run();      and problem has handed the solution back
#pragma once

#include "optim/small/bounded_minimiser.hpp"

namespace xel::optim {

class ModifiedNewton final : BoundedMinimiser {
public:
    ModifiedNewton(GradientFunction& function, ScaledProblem& problem, Xel_SecondDerivatives hessian,
                   Xel_Optim_Options& options, const Monitor& monitor);
    explicit operator bool() const { return BoundedMinimiser::operator bool() && memory_; }

    // Returns XE_NOERROR or how else it ended: XE_USER_STOP, XW_TOO_MANY_ITER, XW_COND_MIN, XW_LAGRANGE_MULT_ZERO.
    Integer run();

private:
    Next start();
    Next iterate() override;
    Next search();
    Next look_at_bounds() override;

    bool is_far() const { return now_.is_steep() && (!now_.has_searched || now_.falls_fast()); }

    // The Hessian, and a direction.
    bool factorise();
    void extend_factor();
    bool is_definite() const { return weakest_pivot_ == 0; }
    std::optional<bool> reported_definite() const override { return is_definite(); }
    WholeHessian whole_hessian() const { return {lower_, diagonal_}; }
    void find_direction();
    void move_alone(std::ptrdiff_t i);
    void shorten_step();

    // Held variables.
    Next hold_blocked(double step);
    std::ptrdiff_t find_improving() const;
    double change_along_direction(std::ptrdiff_t i) const;
    Next explore_marked();
    Next descend();

    const Xel_SecondDerivatives callers_hessian_;
    bool converged_ = false;

    bool has_factor_ = false;       // of the Hessian at x
    double least_pivot_ = 0.0;      // a smaller one was increased,
    Integer weakest_pivot_ = 0;     // most at this place; 0: none was
    std::ptrdiff_t released_ = -1;  // the variable that was let free since the last step

    double *diagonal_ = nullptr, *lower_ = nullptr;  // the caller's Hessian
    const WorkArrays memory_;
};

}  // namespace xel::optim
