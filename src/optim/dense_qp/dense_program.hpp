// Linear and quadratic programs as callers give them.
#pragma once

#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/monitor.hpp"

namespace xel::optim {

struct DenseProgram {
    const char* name;  // "FP", "LP" or "QP"
    Integer n, nclin;
    const double* a;
    Integer tda;
    const double *bl, *bu;
    const double* c;                // NULL: no linear term
    const HessianProduct* hessian;  // NULL without one
    double* x;
};

struct ProgramOutcome {
    Xel_EndState endstate;  // Xel_EndStateNotSet: there was no memory, or the run was
    bool stopped = false;   // by the Hessian's function, which left its flag in comm
    double objf = 0.0;      // or the sum of the violations, when there are any
    Integer iterations = 0;
};

// options: as they are in force, with state, ax and lambda.
ProgramOutcome solve(const DenseProgram& program, const Xel_Optim_Options& options, const Monitor& monitor);

}  // namespace xel::optim
