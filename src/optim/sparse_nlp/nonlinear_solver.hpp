// Solves a sparse nonlinear program: from the caller's arrays and back. A run has these stages, and ends with the
// first that fails:
//     the nearest point on the linear rows     infeasible, if there is none
//     the functions there                      undefined, stopped, wrong derivatives
//     both again from another start            if the functions show no way on from there (inner_start.hpp)
//     a pass of major iterations               sequential_solver.hpp tells why it ends as it does
//     a look back at the caller's start        undefined, if that was left for a worse end
//     the last call at the solution            undefined, if a success isn't repeated but for rounding errors
//     a look at what is returned               inaccurate, if a success isn't finite
//
// Further passes follow where one of these holds; what was found already stays unless they find better:
//     no step is better    a pass goes on from there, with all scaled by the sizes there
//     misses_rows          the same, though it shows only in what passes for feasible
//     hides_slope          the same, though it shows only in what passes for optimal without nonlinear rows
//     doubt_sizes          a pass goes on with longer differences, where these show a slope that short ones hid; only
//                          if it ends at an optimum, there is one
//     other units          the same where the sizes at the point found aren't those at the start, by which units were
//                          chosen. As long as each ends at a lower optimum, the units there may be others again: up to
//                          five
//     infeasible           the violations may vanish elsewhere: all this without the objective, and once more from the
//                          point that this finds, or the start if the objective is flat there, with care
//     no_progress          the same, but from the start if the rows hold at the end
//     is_lost              the same, though it shows only in what passes for optimal without any slope
//     feasible_at_end      the caller wants any feasible point, and there is none yet: all this without the objective
//
// Without the objective a run looks for the feasible point that is nearest to 0. Where the way there ends beside the
// rows, it looks once more, for any point near its start: at 0 itself slopes may vanish that would tell the way back.
// Last it looks near the other start (inner_start.hpp), from where the way may lead to another end.
#pragma once

#include "optim/sparse_nlp/derivative_verification.hpp"
#include "optim/sparse_nlp/linear_start.hpp"
#include "optim/sparse_nlp/sequential_solver.hpp"

namespace xel::optim::sparse {

struct NonlinearRules {
    StartRules start;
    SolverRules subproblems;
    MajorRules major;
    VerificationRules verification;
    bool limited = false;       // the model of the Hessian has no matrix
    Integer most_changes = 20;  // that it remembers
    Integer flush_after = 99999999;
    bool only_feasible = false;    // the objective doesn't count
    bool feasible_at_end = false;  // rather than optimal, where no feasible optimum is found
    bool warm = false;
    bool scales_all = false;  // not only what is linear
};

struct NonlinearResult {
    Outcome outcome = Outcome::no_memory;
    ExceededLimit exceeded = ExceededLimit::major;
    bool linear_feasible = false, feasible = false, only_feasible = false;
    bool nearly_feasible = false;  // or misses rows by no more than last digits
    Integer majors = 0, iterations = 0, superbasics = 0, infeasible = 0;
    double infeasibility = 0.0, objective = 0.0, linear_objective = 0.0;
    double optimality = 0.0, penalty = 0.0, elastic_weight = 0.0;
};

// The arrays have n + m elements, but for the whole objective's gradient.
struct NonlinearSolution {
    double* x;
    Integer* state;
    double *multipliers, *gradient;
};

// The arrays hold where to start, and return the solution.
NonlinearResult solve(const GivenNonlinearProgram& program, const NonlinearRules& rules, NonlinearFunctions& functions,
                      const NonlinearSolution& arrays, NonlinearMonitor& monitor, const LinePrinter& verification);

}  // namespace xel::optim::sparse
