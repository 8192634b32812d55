// The solution as the dense solvers report it.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct Solution {
    const char* name;                      // of a linear or quadratic problem; NULL: a nonlinear one
    Integer major_iterations, iterations;  // the first only of a nonlinear problem
    Xel_EndState endstate;
    bool feasible;
    double objective;

    const WorkingSet& set;
    // The bounds and tolerances of ncnlin nonlinear constraints follow; conf holds their values.
    const LinearConstraints& constraints;
    Integer ncnlin;
    double* conf;
    double *x, *ax;
};

// lambda := the multipliers of all constraints, given those of the working set; ax := A x, and the states are brought
// up to date. The solution is then printed as a table, or handed to the print function.
void report_solution(const Solution& solution, const double rlam[], double lambda[], const Monitor& monitor);

}  // namespace xel::optim
