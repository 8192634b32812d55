// How far a point is from satisfying its constraints.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct Violations {
    Integer count = 0;
    double sum = 0.0;  // weighted
};

// Looks at the constraints outside of the working set. Their states tell which ones x violates by more than their
// tolerance; gradient := that of the weighted sum of the violations. ax: A x, or NULL.
Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], Integer state[], double gradient[]);
// Finds the violations for a working set, with the gradient in the frame of the set.
Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], WorkingSet& set, double gradient[]);

// Constraint j, which its state tells to be violated, joins the sum, or leaves it: the gradient, vectors[0] of the set,
// changes by as much. work has n elements.
void add_violation(WorkingSet& set, std::ptrdiff_t j, const double weight[], double work[]);
void drop_violation(WorkingSet& set, std::ptrdiff_t j, const double weight[], double work[]);

struct WorstError {
    double size = 0.0;
    std::ptrdiff_t constraint = 0;
    bool tolerable = true;  // every error is
};

// Constraints of the working set may miss the bound that they keep to, others may be violated.
WorstError find_worst_error(const LinearConstraints& constraints, const Integer state[], const double x[],
                            const double ax[]);

}  // namespace xel::optim
