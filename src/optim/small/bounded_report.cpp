/*
 * Brings the caller's arrays up to date with a bounded solver's iteration, then tells of it,
 * either through the caller's own print function or as printed text. report_bounded() is the way
 * in, and it hands the point back first, since both ways read x, f and g from the caller's arrays.
 * Whether the solver tells of its Hessian's definiteness, by a pointer that is set or null,
 * chooses between two families of messages.
 */
#include "optim/small/bounded_report.hpp"

#include "linalg/kernels/vectors.hpp"
#include "optim/small/free_set.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {
namespace {

void hand_over(const CallersPoint& at, const BoundedIteration& iteration, const Xel_Optim_Options& options,
               const Monitor& monitor)
{
    const auto& [free, now, condition, is_definite, searched_locally] = iteration;
    Xel_Search_Report report;
    e04paz(&report);
    report.n = static_cast<Integer>(free.n);
    report.x = at.x;
    report.f = *at.f;
    report.g = at.g;
    report.norm_g = free.length(at.g);
    report.cond_h = condition;
    report.step = now.step;
    report.step_norm = now.callers_step_length();
    report.iter = options.iter;
    report.nf = options.nf;
    report.state = free.state;
    report.local_search = searched_locally;
    // A null pointer gives false as well, so the record alone doesn't tell an indefinite Hessian
    // from one of which nothing was said.
    report.posdef = is_definite != nullptr && *is_definite;
    xel::optim::hand_over(report, monitor);
}

void print_iteration(const CallersPoint& at, const BoundedIteration& iteration, const Xel_Optim_Options& options,
                     const Monitor& monitor)
{
    const auto& [free, now, condition, is_definite, searched_locally] = iteration;
    const Integer iter = options.iter, nf = options.nf;
    const double f = *at.f, g_norm = free.length(at.g), x_norm = norm(free.n, at.x);
    const char* const definite = is_definite == nullptr ? nullptr : *is_definite ? "Yes" : "No";
    const auto heading = [&] {
        if (definite == nullptr) monitor.print<XM_ITER_HEADINGS_QN_1>();
        else monitor.print<XM_ITER_HEADINGS_MODN_1>();
    };
    // Before the first step there is no step length to show, so the start has messages of its own,
    // without those two columns.
    if (iter == 0) {
        monitor.print<XM_OPT_RES>(options.name);
        monitor.print<XM_ITER_RES>();
        heading();
        if (definite == nullptr) monitor.print<XM_INIT_ITER_VALS_QN_1>(iter, nf, f, g_norm, x_norm, condition);
        else monitor.print<XM_INIT_ITER_VALS_MODN_1>(iter, nf, f, g_norm, x_norm, condition, definite);
        return;
    }
    // With Xel_Soln_Iter_Full a table of the variables follows each iteration, so the next line of
    // values needs a heading of its own.
    if (monitor.print_level == Xel_Soln_Iter_Full || monitor.print_level == Xel_Soln) heading();
    if (definite == nullptr)
        monitor.print<XM_ITER_VALS_QN_1>(iter, nf, f, g_norm, x_norm, now.callers_step_length(), now.step, condition);
    else
        monitor.print<XM_ITER_VALS_MODN_1>(iter, nf, f, g_norm, x_norm, now.callers_step_length(), now.step, condition,
                                           definite);
}

void print_variables(const CallersPoint& at, const FreeSet& free, const Monitor& monitor)
{
    monitor.print<XM_ITER_HEADINGS_QN_2>();
    for (Integer j = 0; j < free.n; ++j) {
        monitor.print<XM_ITER_VALS_QN_2>(j + 1, at.x[j], at.g[j]);
        if (free.state[j] == FreeSet::at_upper) monitor.print<XM_UPPER>();
        else if (free.state[j] == FreeSet::at_lower) monitor.print<XM_LOWER>();
        else if (free.state[j] == FreeSet::constant) monitor.print<XM_CONST>();
        else monitor.print<XM_FREE>();
    }
}

}  // namespace

void report_bounded(ScaledProblem& at, const BoundedIteration& iteration, const Xel_Optim_Options& options,
                    const Monitor& monitor, bool is_last)
{
    // This comes before the test for printing, so that the caller has the current point even where
    // nothing is reported.
    at.f = iteration.now.f;
    at.hand_back();
    if (is_last ? monitor.print_level == Xel_NoPrint : !monitor.prints_iterations()) return;
    // The last report counts as that of an iteration, too, unless the solver tells of
    // definiteness: then only solution_report is set.
    monitor.comm->iter_report = !is_last || iteration.is_definite == nullptr;
    monitor.comm->solution_report = is_last;
    if (monitor.print_fun != nullptr) return hand_over(at.callers, iteration, options, monitor);

    if (iteration.searched_locally && monitor.print_level != Xel_Soln) monitor.print<XM_LOCAL_SEARCH_DONE>();
    if (is_last) monitor.print<XM_SOLN_RES>();
    print_iteration(at.callers, iteration, options, monitor);
    if (is_last || monitor.print_level == Xel_Soln_Iter_Full) print_variables(at.callers, iteration.free, monitor);
}

}  // namespace xel::optim
