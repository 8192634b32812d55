// How far a point is from satisfying its constraints.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"

namespace xel::optim {

struct Violations {
    Integer count = 0;
    Integer lasting = 0;  // those that the states had told already, on the same side
    double sum = 0.0;     // weighted
};

// Looks at the constraints outside of the working set. Their states tell which ones x violates by more than their
// tolerance; gradient := that of the weighted sum of the violations. ax: A x, or NULL. keeps: while there are any, what
// was violated stays so until x is back at its bound. Without this, a constraint that gets violated since that makes up
// for itself would be satisfied again after the least step, and another one at the same place would take its turn, for
// ever.
Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], Integer state[], double gradient[], bool keeps = false);

struct WorstError {
    double size = 0.0;
    std::ptrdiff_t constraint = 0;
    bool tolerable = true;  // every error is
};

// Constraints of the working set may miss the bound that they keep to, others may be violated.
WorstError find_worst_error(const LinearConstraints& constraints, const Integer state[], const double x[],
                            const double ax[]);

}  // namespace xel::optim
