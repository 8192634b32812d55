// The iterations and the solution of a problem with simple bounds as they are reported.
#pragma once

#include "optim/dense_qp/monitor.hpp"
#include "optim/small/bounded_progress.hpp"
#include "optim/small/scaled_problem.hpp"

namespace xel::optim {

struct BoundedIteration {
    const FreeSet& free;
    const BoundedProgress& now;
    double condition;  // of the Hessian over the free variables, in the solver's units
    // Solvers with a Hessian of the caller's tell whether it was positive-definite; NULL: the others.
    const bool* is_definite = nullptr;
    bool searched_locally = false;  // a moment ago
};

// Hands the point back to the caller first. The options hold the counts.
void report_bounded(ScaledProblem& at, const BoundedIteration& iteration, const Xel_Optim_Options& options,
                    const Monitor& monitor, bool is_last);

}  // namespace xel::optim
