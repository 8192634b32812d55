// A minimum of a smooth function of variables with simple bounds, whose Hessian is learnt from the changes of its
// gradient (BFGS). P. E. Gill and W. Murray, Quasi-Newton methods for unconstrained optimization, J. Inst. Math. Appl.
// 9, 1972, with an active set of bounds.
//
// iterate() searches along -H^-1 z, where z is the gradient over the free variables, and accept() holds the variables
// that reached a bound and lets H learn. With many variables, follow_flattening() also shrinks H where F flattens.
// After a search without success, recover() takes the first that applies:
//     refine             the gradient comes from differences, of which there are better ones
//     is_settled         the slope is no more than one that rounding errors leave at a minimum: then the bounds are
//                        next
//     begin_anew         x has outgrown its units: with new ones, as if it were the start; but three times at most.
//                        accept() does so, too, after a step that was as long as steps may be, and where F
//                        has_collapsed
//     draw_together      D's elements differ much, and z isn't negligible
//     become_identity    the steepest descent hasn't been tried
//     XW_COND_MIN        none of these
// While the function falls fast and no variable reaches a bound, one iteration follows the other. Else
// look_at_bounds() takes the first that applies:
//     release            a held variable clearly should be free
//     explore_marked     all has converged, but some variables are held for no clear reason
//     iterate            it hasn't converged
//     search_locally     there may be a lower point around, as around a saddle
//     look_again         a last look (last_look.hpp), before it is success
//
//     GradientFunction function(problem, true);
//     BoundedQuasiNewton solver(function, problem, options, monitor);
//     if (!function || !solver) return report.out_of_memory();
//     const Integer code = solver.run(Xel_Init_None);      and problem has handed the solution back
#pragma once

#include "optim/small/bounded_minimiser.hpp"
#include "optim/small/last_look.hpp"

namespace xel::optim {

class BoundedQuasiNewton final : BoundedMinimiser {
public:
    BoundedQuasiNewton(BoundedFunction& function, ScaledProblem& problem, Xel_Optim_Options& options,
                       const Monitor& monitor);
    explicit operator bool() const { return BoundedMinimiser::operator bool() && memory_; }

    // known: what the options bring along. Returns XE_NOERROR or how else it ended: XE_USER_STOP, XE_HESD,
    // XE_CHOLESKY_OVERFLOW, XW_TOO_MANY_ITER, XW_COND_MIN, XW_LOCAL_SEARCH.
    Integer run(Xel_InitialState known);
    bool has_values = false;  // at the start, problem.f and problem.g are those at x

private:
    Next start(Xel_InitialState known);
    Xel_InitialState check_states(Xel_InitialState known);
    Next iterate() override;
    Next recover();
    Next begin_anew();
    Next accept();
    void follow_flattening(double gained);
    Next look_at_bounds() override;
    Next explore_marked();
    Next search_locally();
    Next look_again();

    bool hold_blocked(std::ptrdiff_t most, double negligible = 0.0);
    Next release(std::ptrdiff_t i);
    using Part = BoundedFunction::Part;
    bool complete_gradient(Part part);
    bool complete_gradient();  // over the free variables

    LastLook look_;
    bool has_guessed_sizes_ = false;  // H began as the identity
    Integer flatter_steps_ = 0;       // the last ones in a row along which F curved less than H had told

    double* old_z_ = nullptr;  // the gradient before the last step
    double* half_ = nullptr;   // p on its way to H p
    double* work_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
