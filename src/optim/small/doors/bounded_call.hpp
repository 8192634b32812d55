// What the public functions for simple bounds share.
#pragma once

#include "optim/options/bounds.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/small/callers_derivatives.hpp"
#include "optim/small/conclusion.hpp"

namespace xel::optim {

// Checks go from n to the kind of bound to the bounds themselves, since each relies on the one
// before; the first failure is reported and gives false.
inline bool bounds_are_right(Integer n, Xel_BoundKind bound, Xel_BoundKind last, const double bl[], const double bu[],
                             const Report& report)
{
    if (!report.at_least("n", n, 1)) return false;
    if (bound < Xel_Bounds || bound > last) return report.error<XE_BAD_PARAM>("bound"), false;
    // For n = 5 this is 5, 1 or 0.
    const Integer read = bound == Xel_Bounds ? n : bound == Xel_BoundsEqual ? 1 : 0;
    return bounds_suit<XE_BOUND>(report, bl, bu, 0, read);
}

}  // namespace xel::optim
