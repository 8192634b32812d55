// Reports that the caller's print function takes in place of printout.
#pragma once

#include "optim/dense_qp/monitor.hpp"

namespace xel::optim {

// Hands a report to the caller's print function. That may look, but not end the run: whatever it makes of comm->flag
// doesn't count.
inline void hand_over(const Xel_Search_Report& report, const Monitor& monitor)
{
    const Integer flag = monitor.comm->flag;
    monitor.print_fun(&report, monitor.comm);
    monitor.comm->flag = flag;
}

}  // namespace xel::optim
