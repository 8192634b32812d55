// Reports that the caller's print function takes in place of printout.
#pragma once

#include "optim/dense_qp/monitor.hpp"

namespace xel::optim {

// One with what all of them tell.
inline Xel_Search_Report new_report(std::ptrdiff_t n, const double x[], const Xel_Optim_Options& options)
{
    Xel_Search_Report report;
    e04paz(&report);
    report.n = static_cast<Integer>(n);
    report.x = const_cast<double*>(x);
    report.iter = options.iter;
    report.nf = options.nf;
    return report;
}

// Hands a report to the caller's print function. That may look, but not end the run: whatever it makes of comm->flag
// doesn't count.
inline void hand_over(const Xel_Search_Report& report, const Monitor& monitor)
{
    const Integer flag = monitor.comm->flag;
    monitor.print_fun(&report, monitor.comm);
    monitor.comm->flag = flag;
}

}  // namespace xel::optim
