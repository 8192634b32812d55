#include "optim/small/squares_report.hpp"

#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {
namespace {

void hand_over(const SquaresIteration& iteration, Integer n, const Xel_Optim_Options& options, const Monitor& monitor)
{
    Xel_Search_Report report;
    e04paz(&report);
    report.m = iteration.m;
    report.n = n;
    report.x = iteration.at.x;
    report.fvec = iteration.at.f;
    report.fjac = iteration.at.jacobian.first;
    report.tdfjac = static_cast<Integer>(iteration.at.jacobian.down);
    report.g = iteration.g;
    report.s = options.s;
    report.grade = options.grade;
    report.iter = options.iter;
    report.nf = options.nf;
    report.step = iteration.step;
    report.step_norm = iteration.step_norm;
    xel::optim::hand_over(report, monitor);
}

void print_iteration(const SquaresIteration& iteration, Integer n, const Xel_Optim_Options& options,
                     const Monitor& monitor)
{
    const bool is_first = options.iter == 0, is_full = monitor.print_level == Xel_Soln_Iter_Full;
    const double g_norm = norm(n, iteration.g), x_norm = norm(n, iteration.at.x);
    if (is_first) {
        monitor.print<XM_OPT_RES>(options.name);
        monitor.print<XM_ITER_RES>();
    }
    if (!is_full) {
        if (is_first) {
            monitor.print<XM_ITER_HEADINGS>();
            monitor.print<XM_INIT_ITER_VALS>(Integer{0}, options.nf, iteration.sum, g_norm, x_norm);
        } else
            monitor.print<XM_ITER_VALS>(options.iter, options.nf, iteration.sum, g_norm, x_norm, iteration.step_norm,
                                        iteration.step);
        return;
    }
    monitor.print<XM_ITER_HEADINGS_LSQ_1>();
    if (is_first)
        monitor.print<XM_INIT_ITER_VALS_LSQ_1>(Integer{0}, options.nf, iteration.sum, g_norm, x_norm, options.grade);
    else
        monitor.print<XM_ITER_VALS_LSQ_1>(options.iter, options.nf, iteration.sum, g_norm, x_norm, iteration.step_norm,
                                          iteration.step, options.grade);
    monitor.print<XM_ITER_HEADINGS_LSQ_2>();
    for (std::ptrdiff_t j = 0; j < n; ++j)
        monitor.print<XM_ITER_VALS_LSQ_2>(iteration.at.x[j], iteration.g[j], options.s[j]);
}

void print_solution(const SquaresIteration& iteration, Integer n, const Monitor& monitor)
{
    const auto& [x, f, jacobian] = iteration.at;
    monitor.print<XM_SOLN_RES>();
    monitor.print<XM_SOLN_HEADINGS_LSQ>();
    for (std::ptrdiff_t j = 0; j < n; ++j) monitor.print<XM_SSQ_SOLN_VALS>(x[j], iteration.g[j], f[j]);
    for (std::ptrdiff_t j = n; j < iteration.m; ++j) monitor.print<XM_1_D_VAL>(f[j]);
    monitor.print<XM_SSQ_VALUE>(iteration.sum);
}

}  // namespace

void report_squares(const SquaresIteration& iteration, Integer n, const Xel_Optim_Options& options,
                    const Monitor& monitor, bool is_last)
{
    monitor.comm->iter_report = !is_last || monitor.print_level != Xel_Soln;
    monitor.comm->solution_report = is_last && monitor.print_level != Xel_Iter;
    if (monitor.print_fun != nullptr) return hand_over(iteration, n, options, monitor);
    if (monitor.prints_iterations()) print_iteration(iteration, n, options, monitor);
    if (monitor.comm->solution_report) print_solution(iteration, n, monitor);
}

}  // namespace xel::optim
