#include "optim/small/bounded_report.hpp"

#include "linalg/kernels/vectors.hpp"
#include "optim/small/free_set.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {
namespace {

void hand_over(const BoundedIteration& now, const Xel_Optim_Options& options, const Monitor& monitor)
{
    Xel_Search_Report report;
    e04paz(&report);
    report.n = now.n;
    report.x = now.x;
    report.f = now.f;
    report.g = now.g;
    report.norm_g = now.free_gradient;
    report.cond_h = now.condition;
    report.step = now.step;
    report.step_norm = now.step_length;
    report.iter = options.iter;
    report.nf = options.nf;
    report.state = options.state;
    report.local_search = now.searched_locally;
    report.posdef = now.is_definite != nullptr && *now.is_definite;
    xel::optim::hand_over(report, monitor);
}

void print_iteration(const BoundedIteration& now, const Xel_Optim_Options& options, const Monitor& monitor)
{
    const Integer iter = options.iter, nf = options.nf;
    const double x_norm = norm(now.n, now.x);
    const char* const definite = now.is_definite == nullptr ? nullptr : *now.is_definite ? "Yes" : "No";
    const auto heading = [&] {
        if (definite == nullptr) monitor.print<XM_ITER_HEADINGS_QN_1>();
        else monitor.print<XM_ITER_HEADINGS_MODN_1>();
    };
    if (iter == 0) {
        monitor.print<XM_OPT_RES>(options.name);
        monitor.print<XM_ITER_RES>();
        heading();
        if (definite == nullptr)
            monitor.print<XM_INIT_ITER_VALS_QN_1>(iter, nf, now.f, now.free_gradient, x_norm, now.condition);
        else
            monitor.print<XM_INIT_ITER_VALS_MODN_1>(iter, nf, now.f, now.free_gradient, x_norm, now.condition,
                                                    definite);
        return;
    }
    if (monitor.print_level == Xel_Soln_Iter_Full || monitor.print_level == Xel_Soln) heading();
    if (definite == nullptr)
        monitor.print<XM_ITER_VALS_QN_1>(iter, nf, now.f, now.free_gradient, x_norm, now.step_length, now.step,
                                         now.condition);
    else
        monitor.print<XM_ITER_VALS_MODN_1>(iter, nf, now.f, now.free_gradient, x_norm, now.step_length, now.step,
                                           now.condition, definite);
}

void print_variables(const BoundedIteration& now, const Integer state[], const Monitor& monitor)
{
    monitor.print<XM_ITER_HEADINGS_QN_2>();
    for (Integer j = 0; j < now.n; ++j) {
        monitor.print<XM_ITER_VALS_QN_2>(j + 1, now.x[j], now.g[j]);
        if (state[j] == FreeSet::at_upper) monitor.print<XM_UPPER>();
        else if (state[j] == FreeSet::at_lower) monitor.print<XM_LOWER>();
        else if (state[j] == FreeSet::constant) monitor.print<XM_CONST>();
        else monitor.print<XM_FREE>();
    }
}

}  // namespace

void report_bounded(const BoundedIteration& now, const Xel_Optim_Options& options, const Monitor& monitor, bool is_last)
{
    if (is_last ? monitor.print_level == Xel_NoPrint : !monitor.prints_iterations()) return;
    monitor.comm->iter_report = !is_last || now.is_definite == nullptr;
    monitor.comm->solution_report = is_last;
    if (monitor.print_fun != nullptr) return hand_over(now, options, monitor);

    if (now.searched_locally && monitor.print_level != Xel_Soln) monitor.print<XM_LOCAL_SEARCH_DONE>();
    if (is_last) monitor.print<XM_SOLN_RES>();
    print_iteration(now, options, monitor);
    if (is_last || monitor.print_level == Xel_Soln_Iter_Full) print_variables(now, options.state, monitor);
}

}  // namespace xel::optim
