// A start for strictly convex programs with many more constraints than variables.
#pragma once

#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/linear_constraints.hpp"

namespace xel::optim {

// The usual way leads through feasible points, and slides along such constraints one by one. This one begins with the
// minimum without any, and takes in the constraint that x violates most until there is none: few more than hold in the
// end. (Goldfarb and Idnani, "A numerically stable dual method for solving strictly convex quadratic programs", 1983.)
//
// Returns the steps taken: x is the solution then, as far as rounding errors let it be, and the states tell its working
// set. 0: this didn't work out within the limit, and x is what it was.
Integer start_from_outside(const LinearConstraints& constraints, const StoredHessian& hessian, const double c[],
                           double rank_tol, Integer limit, Integer state[], double x[], double ax[]);

}  // namespace xel::optim
