// The state of the model's Hessian R'R, seen from its factor.
#pragma once

#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

struct FactorSize {
    double length;             // the root of the sum of its squared elements
    double largest, smallest;  // sizes on the diagonal
    double condition, limit;   // the ratio of these, and the largest one that is let stand
    double order;

    // Whether R is so near to a singular matrix that steps go astray.
    bool is_ill_conditioned() const;
};
FactorSize measure(const HessianFactor& r);

// Keeps of R what it says about the null space of the working set, as far as that is clear, and takes a multiple of the
// identity for the rest. The columns of the null space change their order.
void restart(HessianFactor& r, WorkingSet& set);

// The condition of the leading block of R'R.
double condition(const HessianFactor& r, std::ptrdiff_t order);

}  // namespace xel::optim
