// The reports of the least-squares engine while it iterates.
#pragma once

#include "optim/dense_qp/least_squares_program.hpp"
#include "optim/dense_qp/set_changes.hpp"

namespace xel::optim {

// What an iteration did, and how things stand after it.
struct IterationRecord : SetChange {
    double alfa = 0.0;
    double grznrm = 0.0, gfnorm = 0.0;  // lengths of the gradient: reduced, and of the free variables
    double cond_rz = 1.0, cond_t = 1.0;
    bool misplaced = false;  // x could not be put on the working set as accurately as asked for
};

void report_iteration(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor);
void report_multipliers(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor);

}  // namespace xel::optim
