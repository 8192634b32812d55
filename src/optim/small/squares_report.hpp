// The iterations and the solution of a sum of squares as they are reported.
#pragma once

#include "optim/smooth/callers_report.hpp"

namespace xel::optim {

// Hands the report to the caller's print function, or prints what the level asks for under the solver's name.
void report_squares(const Xel_Search_Report& report, const char* solver, const Monitor& monitor, bool is_last);

}  // namespace xel::optim
