/*
 * Reports the course and the result of an integer search, either as printed lines or through the
 * user's print_fun. The print level decides first whether anything is reported at all. With a
 * print_fun, a report structure is filled, one flag in comm_ tells which kind it is, and nothing
 * is printed here. Otherwise node prints a line for each node, while root_solution and solution
 * both go through report, which prints a table of variables and constraints and then a closing
 * message.
 */
#include "optim/dense_qp/search_report.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "frame/output.hpp"

namespace xel::optim {
namespace {

// The end states that come with an integer solution, be it the best one or the one at hand when a
// limit ended the search. table and outcome both rely on this list, so a new state of that kind
// belongs here.
bool has_solution(Xel_EndState endstate)
{
    constexpr Xel_EndState ends[] = {Xel_MIP_Best_ISol,      Xel_MIP_Stop_First_ISol, Xel_MIP_Max_Itn_ISol,
                                     Xel_MIP_Max_Nodes_ISol, Xel_MIP_Big_Hess_ISol,   Xel_MIP_Max_Depth_ISol};
    return std::find(std::begin(ends), std::end(ends), endstate) != std::end(ends);
}

// In eight characters.
Text made_up_name(char group, std::ptrdiff_t number)
{
    // The letter gives way as the number grows: variable 12 is V 12, 123456 is V123456, and
    // 1234567 stands without its V. From 10000000 on, the names no longer differ.
    return number < 100000   ? Text("%c %ld", group, number)
         : number < 1000000  ? Text("%c%ld", group, number)
         : number < 10000000 ? Text("%ld", number)
                             : Text("%c ******", group);
}

}  // namespace

template <Integer Format, class... Values>
void SearchLog::print(Values... values) const
{
    xel::print<h02_formats, Format>(&output_, nullptr, values...);
}

// kind points to one of the three flags. All are cleared first, so that print_fun finds just one
// of them set.
void SearchLog::announce(Boolean Xel_Comm::*kind) const
{
    comm_.solution_report = comm_.root_report = comm_.node_report = FALSE;
    comm_.*kind = TRUE;
}

// ---- Nodes ----

void SearchLog::node(const NodeSummary& summary) const
{
    const Xel_PrintLevel level = options_.print_level;
    // Without integer variables there is no tree to report.
    if (program_.nint == 0 || (level != Xel_Iter && level != Xel_Soln_Iter && level != Xel_Soln_Root_Iter)) return;
    const SearchNode& node = summary.node;
    const bool is_root = node.branch->parent == nullptr;
    const bool is_solved = node.status != Xel_NS_Infeasible && node.status != Xel_NS_Terminated;
    const std::ptrdiff_t j = node.branch->variable;
    const Integer number = static_cast<Integer>(j + 1);
    // The root must be tested first: its variable is -1, so node.x[j] would lie before the array.
    // A node that is infeasible or was terminated has no new solution, and the old value of the
    // variable is shown again.
    const double x_after = is_root ? 0.0 : is_solved ? node.x[j] : summary.x_before;
    if (options_.print_fun != nullptr) {
        // The root has no parent, variable or bounds to fill these fields with.
        if (is_root) return;
        Xel_Search_Report report;
        e04paz(&report);
        report.node = summary.number;
        report.parent = summary.parent;
        report.node_state = node.status;
        report.branch_var = number;
        report.depth = node.branch->depth;
        report.obj = node.objective;
        report.x_before = summary.x_before;
        report.x_after = x_after;
        report.node_lower = summary.lower;
        report.node_upper = summary.upper;
        announce(&Xel_Comm::node_report);
        options_.print_fun(&report, &comm_);
        comm_.node_report = FALSE;
        return;
    }

    // Each form takes 14 characters for exponents of two digits, so that the columns after it stay
    // in line. CO marks a node with the status Xel_NS_Bounded.
    const Text objective = node.status == Xel_NS_Infeasible ? Text("Infeasible    ")
                         : node.status == Xel_NS_Terminated ? Text("Terminated    ")
                         : node.status == Xel_NS_Bounded    ? Text("%10.3e CO ", node.objective)
                                                            : Text("%10.3e    ", node.objective);
    // The heading is repeated above nodes 25, 50 and so on.
    if (is_root || summary.number % 25 == 0) print<XM_MIP_NODE_HEAD>();
    if (is_root) {
        print<XM_MIP_ROOTNODE_SUMMARY>(summary.number, objective);
    } else {
        const auto bound = [&](double value) {
            // Both forms are ten characters wide. A bound counts as none from inf_bound on,
            // whatever its sign.
            return std::fabs(value) < options_.inf_bound ? Text("%9.2e ", value) : Text("     None ");
        };
        print<XM_MIP_NODE_SUMMARY>(summary.number, summary.parent, objective, number, summary.x_before,
                                   bound(summary.lower), bound(summary.upper), x_after, node.branch->depth);
    }
    // Follows the line of the node that it belongs to, the root's as well.
    if (node.status == Xel_NS_Integer) print<XM_MIP_INT_SOL_FOUND>();
}

// ---- Solutions ----

void SearchLog::root_solution(Xel_EndState endstate, double objective, double ax[]) const
{
    const Xel_PrintLevel level = options_.print_level;
    // These two levels alone ask for the root's solution. The number of nodes is 1, as the root is
    // the only one so far.
    if (level == Xel_Soln_Root || level == Xel_Soln_Root_Iter) report(true, endstate, objective, 1, ax);
}

// Unlike the root's solution, this one is shown at every level but Xel_NoPrint and Xel_Iter.
void SearchLog::solution(Xel_EndState endstate, double objective, Integer nodes, double ax[]) const
{
    const Xel_PrintLevel level = options_.print_level;
    if (level != Xel_NoPrint && level != Xel_Iter) report(false, endstate, objective, nodes, ax);
}

// Variables and constraints share one numbering in the bounds, states and multipliers: the first n
// are variables, the next nclin constraints, whose values are in ax. The array ax itself, not a
// copy, is handed to print_fun.
void SearchLog::report(bool is_root, Xel_EndState endstate, double objective, Integer nodes, double ax[]) const
{
    const DenseProgram& program = program_.relaxation;
    const std::ptrdiff_t n = program.n, count = n + program.nclin;
    Integer numinf = 0;
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        const double value = j < n ? program.x[j] : ax[j - n], lower = options_.lower[j], upper = options_.upper[j];
        // Adds 1 at most for each variable or constraint. With a lower bound of 0 and a tolerance
        // of 1e-6, the value -1e-7 passes and -1e-5 is counted. Infinite bounds cannot be
        // violated.
        numinf += (lower > -options_.inf_bound && lower - value > options_.feas_tol) ||
                  (upper < options_.inf_bound && value - upper > options_.feas_tol);
    }
    if (options_.print_fun != nullptr) {
        Xel_Search_Report report;
        e04paz(&report);
        report.m = program.nclin;
        report.n = program.n;
        report.numinf = numinf;
        report.x = program.x;
        report.obj = objective;
        report.state = options_.state;
        report.ax = ax;
        report.lambda = options_.lambda;
        report.bl = options_.lower;
        report.bu = options_.upper;
        report.endstate = endstate;
        report.nnodes = nodes;
        report.crnames = options_.crnames;
        // The flag has to be set before the call, as both kinds of solution come in the same
        // structure.
        announce(is_root ? &Xel_Comm::root_report : &Xel_Comm::solution_report);
        options_.print_fun(&report, &comm_);
        return;
    }
    table(is_root, endstate, ax);
    if (is_root) root_outcome(endstate, objective, numinf);
    else outcome(endstate, objective, nodes);
}

void SearchLog::table(bool is_root, Xel_EndState endstate, const double ax[]) const
{
    const DenseProgram& program = program_.relaxation;
    // Without an integer solution, the table is still that of the root.
    if (is_root || !has_solution(endstate)) print<XM_MIP_ROOT_SOLN_RES>();
    else print<XM_H02_SOLN_RES>();
    print<XM_MIP_VAR_HEAD>();
    for (std::ptrdiff_t j = 0; j < program.n; ++j) row(j, program.x[j]);
    if (program.nclin > 0) print<XM_MIP_LCON_HEAD>();
    for (std::ptrdiff_t i = 0; i < program.nclin; ++i) row(program.n + i, ax[i]);
}

// j counts the constraints after the variables, so constraint i has the index n + i in the
// options' arrays, crnames among them. Made-up names count from 1 in each group.
void SearchLog::row(std::ptrdiff_t j, double value) const
{
    const std::ptrdiff_t n = program_.relaxation.n;
    const Text name = options_.crnames != nullptr ? Text("%s", options_.crnames[j])
                    : j < n                       ? made_up_name('V', j + 1)
                                                  : made_up_name('C', j - n + 1);
    // Two letters for each state from -2 to 4: -2 gives --, 0 gives FR, 1 gives LL and 4 gives TF.
    // Other states would point outside the string. The text doesn't end after its two letters, so
    // a format must limit how many it takes.
    const char* const state = "--++FRLLULEQTF" + 2 * (options_.state[j] + 2);
    const double lower = options_.lower[j], upper = options_.upper[j], multiplier = options_.lambda[j];
    // The distance to the nearer bound, negative where that is violated: between 0 and 4, the
    // value 3 gives 1 and the value 5 gives -1.
    const double residual = std::fabs(upper - value) < std::fabs(value - lower) ? upper - value : value - lower;
    const bool has_lower = lower > -options_.inf_bound, has_upper = upper < options_.inf_bound;
    // Each case has its own format, since an infinite bound isn't passed on as a number.
    if (has_lower && has_upper) print<XM_MIP_BOTHBND>(name, state, value, lower, upper, multiplier, residual);
    else if (has_lower) print<XM_MIP_LOBND>(name, state, value, lower, multiplier, residual);
    else if (has_upper) print<XM_MIP_UPBND>(name, state, value, upper, multiplier, residual);
    else print<XM_MIP_NOBND>(name, state, value, multiplier, residual);
}

void SearchLog::root_outcome(Xel_EndState endstate, double objective, Integer numinf) const
{
    const char* const kind = program_.relaxation.name;
    // This end has a message of its own, and no objective is printed for it.
    if (endstate == Xel_Hess_Too_Big) return print<XM_MIP_ROOT_TERMINATED>();
    if (endstate == Xel_Optimal) print<XM_MIP_OPT_ROOT_SOLN>(kind);
    // If a bound is violated, objective is printed as a sum of infeasibilities instead: the least
    // possible one if the root was found infeasible, or else just the last one reached.
    if (numinf == 0) print<XM_MIP_ROOT_OBJ>(kind, objective);
    else if (endstate == Xel_Infeasible) print<XM_H02_MIN_SUMINF>(objective);
    else print<XM_H02_FINAL_SUMINF>(objective);
}

void SearchLog::outcome(Xel_EndState endstate, double objective, Integer nodes) const
{
    const char* const kind = program_.relaxation.name;
    if (has_solution(endstate)) {
        if (nodes > 1) print<XM_MIP_BBEXIT_NODES>(nodes);
        else print<XM_MIP_BBEXIT_ONE_NODE>();
        // The states of has_solution other than these two are ends at some limit, so the solution
        // is called suboptimal.
        if (endstate == Xel_MIP_Stop_First_ISol) print<XM_MIP_FIRST_IP>();
        else if (endstate == Xel_MIP_Best_ISol) print<XM_MIP_OPT_IP>();
        else print<XM_MIP_SUBOPT_IP>();
        return print<XM_H02_FINAL_OBJ>("IP", objective);
    }
    // From here on there is no integer solution. The cases for the root stopped before any
    // branching, so they print no number of nodes.
    switch (endstate) {
        case Xel_MIP_Root_Infeasible:
            print<XM_H02_MIN_SUMINF>(objective);
            break;
        case Xel_MIP_Root_Big_Hess:
            print<XM_MIP_ROOT_TERMINATED>();
            break;
        case Xel_MIP_Root_Unbounded:
        case Xel_MIP_Root_Max_Itn:
            print<XM_H02_FINAL_SUMINF>(objective);
            break;
        // The root was solved, but the search below it ended without an integer solution. What
        // objective holds is printed as the root's value, to match the table above it.
        default:
            print<XM_MIP_BBEXIT_NODES>(nodes);
            print<XM_MIP_OPT_ROOT_SOLN>(kind);
            print<XM_MIP_ROOT_OBJ>(kind, objective);
    }
    // Every case of the switch leads here.
    print<XM_MIP_NO_IP_SOLN>();
}

}  // namespace xel::optim
