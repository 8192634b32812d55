// The iterations of sequential quadratic programming as they are reported.
#pragma once

#include "optim/dense_qp/monitor.hpp"

namespace xel::optim {

// Prints an iteration, or hands it to the caller's print function. Subproblems that are reported as well part the lines
// of iterations, so that each needs a heading.
void report_iteration(const Xel_Search_Report& iteration, const Monitor& monitor, bool subproblems_too);

}  // namespace xel::optim
