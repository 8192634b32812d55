// The iterations and the solution of a problem with simple bounds as they are reported.
#pragma once

#include "optim/dense_qp/monitor.hpp"

namespace xel::optim {

struct BoundedIteration {
    Integer n;
    double* x;
    double f;
    double* g;
    double free_gradient;      // the length of that part of g which belongs to free variables
    double condition;          // of the Hessian over these, in the solver's units
    double step, step_length;  // that led here
    // Solvers with a Hessian of the caller's tell whether it was positive-definite; NULL: the others.
    const bool* is_definite = nullptr;
    bool searched_locally = false;  // a moment ago
};

// The options hold the counts and the states.
void report_bounded(const BoundedIteration& iteration, const Xel_Optim_Options& options, const Monitor& monitor,
                    bool is_last);

}  // namespace xel::optim
