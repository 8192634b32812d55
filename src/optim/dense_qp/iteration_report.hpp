// The reports of the least-squares engine while it iterates.
#pragma once

#include "optim/dense_qp/least_squares_program.hpp"

namespace xel::optim {

// What an iteration did, and how things stand after it.
struct IterationRecord {
    // Numbered from 1; 0: none. jdel is negative for a column of Z, which counts as an artificial constraint.
    Integer jdel, jadd;
    Integer isdel;  // the state that jdel had
    double alfa;
    double grznrm, gfnorm;  // lengths of the gradient: reduced, and of the free variables
    double cond_rz, cond_t;
    bool misplaced;  // x could not be put on the working set as accurately as asked for
};

void report_iteration(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor);
void report_multipliers(const LeastSquaresProgram& program, const IterationRecord& record, const Monitor& monitor);

}  // namespace xel::optim
