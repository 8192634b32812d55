// The factor of a Hessian outside of the frame of a working set.
#pragma once

#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// Which variables the columns of the factor belong to then: those of kx, or the natural order.
enum class FactorOrder { kx, natural };

// R := the upper triangular factor, with R'R = H and zeros beneath its diagonal. False: no memory, and R is lost.
[[nodiscard]] bool leave_frame(const Frame& frame, HessianFactor& r, FactorOrder order);

}  // namespace xel::optim
