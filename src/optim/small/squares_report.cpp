/*
 * Reports a least-squares search, either through the caller's print function or as printed tables.
 * report_squares() first sets the two flags in comm that tell which kind of report this is, then
 * hands over or prints the iteration, the solution or both.
 */
#include "optim/small/squares_report.hpp"

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

void print_iteration(const Xel_Search_Report& now, const char* solver, const Monitor& monitor)
{
    const bool is_first = now.iter == 0, is_full = monitor.print_level == Xel_Soln_Iter_Full;
    const double sum = dot(now.m, now.fvec, now.fvec), g_norm = norm(now.n, now.g), x_norm = norm(now.n, now.x);
    if (is_first) {
        monitor.print<XM_OPT_RES>(solver);
        monitor.print<XM_ITER_RES>();
    }
    if (!is_full) {
        // Iteration 0 has no step behind it, so its row leaves out the step and its norm.
        if (is_first) monitor.print<XM_ITER_HEADINGS>();
        if (is_first) monitor.print<XM_INIT_ITER_VALS>(now.iter, now.nf, sum, g_norm, x_norm);
        else monitor.print<XM_ITER_VALS>(now.iter, now.nf, sum, g_norm, x_norm, now.step_norm, now.step);
        return;
    }
    monitor.print<XM_ITER_HEADINGS_LSQ_1>();
    if (is_first) monitor.print<XM_INIT_ITER_VALS_LSQ_1>(now.iter, now.nf, sum, g_norm, x_norm, now.grade);
    else monitor.print<XM_ITER_VALS_LSQ_1>(now.iter, now.nf, sum, g_norm, x_norm, now.step_norm, now.step, now.grade);
    monitor.print<XM_ITER_HEADINGS_LSQ_2>();
    for (Integer j = 0; j < now.n; ++j) monitor.print<XM_ITER_VALS_LSQ_2>(now.x[j], now.g[j], now.s[j]);
}

void print_solution(const Xel_Search_Report& found, const Monitor& monitor)
{
    monitor.print<XM_SOLN_RES>();
    monitor.print<XM_SOLN_HEADINGS_LSQ>();
    // The first n residuals share their rows with the variables, which needs m >= n; the others
    // follow alone. With m = 5 and n = 3 there are three full rows and two single values.
    for (Integer j = 0; j < found.n; ++j) monitor.print<XM_SSQ_SOLN_VALS>(found.x[j], found.g[j], found.fvec[j]);
    for (Integer i = found.n; i < found.m; ++i) monitor.print<XM_1_D_VAL>(found.fvec[i]);
    monitor.print<XM_SSQ_VALUE>(dot(found.m, found.fvec, found.fvec));
}

}  // namespace

void report_squares(const Xel_Search_Report& report, const char* solver, const Monitor& monitor, bool is_last)
{
    // The last report may be both kinds at once, unless the level asks for only one of them.
    monitor.comm->iter_report = !is_last || monitor.print_level != Xel_Soln;
    monitor.comm->solution_report = is_last && monitor.print_level != Xel_Iter;
    if (monitor.print_fun != nullptr) return hand_over(report, monitor);
    if (monitor.prints_iterations()) print_iteration(report, solver, monitor);
    if (monitor.comm->solution_report) print_solution(report, monitor);
}

}  // namespace xel::optim
