// The way of a point back onto its working set.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct Placement {
    bool satisfied;  // the general constraints of the set hold within their tolerances
    double error;    // the largest violation among them
    double xnorm;
};

// Puts the fixed variables on their bounds and corrects x by a few steps of iterative refinement until the general
// constraints of the set hold; ax := A x. step and residuals are working space of n elements.
Placement place_on_set(const WorkingSet& set, const LinearConstraints& constraints, int passes, double x[], double ax[],
                       double step[], double residuals[]);

}  // namespace xel::optim
