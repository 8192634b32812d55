/*
 * Brings the multipliers, constraint values and states of a finished solve up to date, then prints
 * them as a table or passes them to a print function. The first part runs at every print level,
 * since the caller gets its results too, and it comes before any output because both ways of
 * reporting read what it stores. In bounds, states and multipliers alike, an index j runs through
 * the variables, then the linear constraints, then the nonlinear ones.
 */
#include "optim/dense_qp/solution_report.hpp"

#include <cmath>

#include "optim/dense_qp/multipliers.hpp"

namespace xel::optim {
namespace {

// For a linear constraint, ax has to belong to the current x. With 3 variables and 2 linear
// constraints, j = 5 is the first nonlinear one and reads conf[0].
double value_of(const Solution& solution, std::ptrdiff_t j)
{
    const std::ptrdiff_t linear = solution.constraints.count();
    return j < linear ? solution.constraints.value(j, solution.x, solution.ax) : solution.conf[j - linear];
}

class Table {
public:
    Table(const Solution& solution, const double lambda[], const Monitor& monitor)
        : solution_(solution), constraints_(solution.constraints), lambda_(lambda), monitor_(monitor)
    {
    }

    void print() const
    {
        const Integer n = constraints_.n, nclin = constraints_.nclin;
        monitor_.print<XM_QPNL_HEAD_V>();
        rows("V", 0, n);
        if (nclin > 0) monitor_.print<XM_QPNL_HEAD_L>();
        rows("L", n, nclin);
        if (solution_.ncnlin > 0) monitor_.print<XM_QPNL_HEAD_N>();
        rows("N", constraints_.count(), solution_.ncnlin);
    }

private:
    void rows(const char* group, std::ptrdiff_t first, Integer count) const
    {
        // Numbers begin at 1 again in each group, while j goes on through all of them.
        for (Integer k = 0; k < count; ++k) row(group, k + 1, first + k);
    }

    void row(const char* group, Integer number, std::ptrdiff_t j) const
    {
        // States begin at -2, hence the shift by 2 below: a free constraint, 0, shows as FR.
        constexpr const char* states[] = {"--", "++", "FR", "LL", "UL", "EQ", "TF"};
        const double value = value_of(solution_, j), tolerance = constraints_.tolerance(j);
        const double lower = constraints_.bl[j], upper = constraints_.bu[j];
        const double above_lower = value - lower, below_upper = upper - value;
        const bool has_lower = constraints_.has_lower(j), has_upper = constraints_.has_upper(j);
        // The residual is the distance to the nearer bound, if there is one.
        const bool to_upper = std::fabs(above_lower) < std::fabs(below_upper) ? !has_lower : has_upper;
        // With bounds 1 and 10, a value of 3 has the residual 2, and 10.5 has -0.5: violations
        // come out negative.
        const double residual = to_upper ? below_upper : above_lower;
        const Integer is = solution_.set.state[j];

        // The first match wins: in the set with a multiplier of nearly zero, free but on a bound,
        // then violated. The multiplier is measured by the same tolerance as the distances.
        const char* const flag = is > state::free && std::fabs(lambda_[j]) <= tolerance ? "A"
                               : is == state::free && std::fabs(residual) <= tolerance  ? "D"
                               : above_lower < -tolerance || below_upper < -tolerance   ? "I"
                                                                                        : " ";
        // The text is as wide as the number it replaces, 13 characters, which keeps the columns
        // aligned.
        const auto bound = [](bool exists, double value) {
            return exists ? Text("%13.5e", value) : Text("     None    ");
        };
        const auto result = [&](double value) {
            return has_lower || has_upper ? Text("%12.4e", value) : Text("%12s", "");
        };
        monitor_.print<XM_QPNL_VAR_CON_RES>(group, number, flag, states[is + 2], value, bound(has_lower, lower),
                                            bound(has_upper, upper), result(lambda_[j]), result(residual));
    }

    const Solution& solution_;
    const LinearConstraints& constraints_;
    const double* const lambda_;
    const Monitor& monitor_;
};

// The report lends the solver's own arrays, not copies, so what the print function writes to them
// changes the solution.
void hand_over(const Solution& solution, double lambda[], const Monitor& monitor)
{
    const LinearConstraints& constraints = solution.constraints;
    const bool nonlinear = solution.name == nullptr;
    Xel_Search_Report report;
    // Has to come before the fields are filled. Those set only under a condition, such as ax, are
    // otherwise left as this call leaves them.
    e04paz(&report);
    report.iter = nonlinear ? solution.major_iterations : solution.iterations;
    if (nonlinear) report.conf = solution.conf;
    else report.prob_str = solution.name;
    report.endstate = solution.endstate;
    report.n = constraints.n;
    report.nclin = constraints.nclin;
    report.ncnlin = solution.ncnlin;
    report.state = solution.set.state;
    report.bl = const_cast<double*>(constraints.bl);
    report.bu = const_cast<double*>(constraints.bu);
    report.lambda = lambda;
    report.x = solution.x;
    if (constraints.nclin > 0) report.ax = solution.ax;
    report.feasible = solution.feasible;
    report.f = solution.objective;

    Xel_Comm& comm = *monitor.comm;
    // The print function can tell from these flags what it is given, so the other kinds are
    // cleared before the call, and the one set for it is cleared again afterwards.
    comm.multiplier_report = comm.iter_report = comm.major_report = FALSE;
    Boolean& kind = nonlinear ? comm.nlp_solution_report : comm.solution_report;
    kind = TRUE;
    monitor.print_fun(&report, &comm);
    kind = FALSE;
}

void complete(const Solution& solution, const double rlam[], double lambda[])
{
    const WorkingSet& set = solution.set;
    const LinearConstraints& constraints = solution.constraints;
    const std::ptrdiff_t count = std::ptrdiff_t{constraints.count()} + solution.ncnlin;
    spread_multipliers(set, rlam, count, lambda);
    // The loop below reads ax through value_of, so the product with the final x has to come first.
    constraints.multiply(solution.x, solution.ax);
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        const double value = value_of(solution, j), tolerance = constraints.tolerance(j);
        const double above_lower = value - constraints.bl[j], below_upper = constraints.bu[j] - value;
        // The set is const, but its states lie in an array that it points to, so this changes them
        // for the caller.
        Integer& is = set.state[j];
        // A violation beyond the tolerance replaces any state. A constraint marked as violated
        // becomes free once it is back within its tolerance, and so does one that has left the
        // bound it was held at: with a lower bound of 0 and a tolerance of 1e-8, a value of 1e-6
        // frees it. Equalities and temporarily fixed variables keep their state unless they are
        // violated.
        if (above_lower < -tolerance) is = state::below;
        else if (below_upper < -tolerance) is = state::above;
        else if (is < state::free || (is == state::lower && above_lower > tolerance) ||
                 (is == state::upper && below_upper > tolerance))
            is = state::free;
    }
}

}  // namespace

void report_solution(const Solution& solution, const double rlam[], double lambda[], const Monitor& monitor)
{
    complete(solution, rlam, lambda);
    const Xel_PrintLevel level = monitor.print_level;
    // A print function replaces all printing here, even at the levels where it isn't called.
    if (monitor.print_fun != nullptr) {
        if (level != Xel_NoPrint && level != Xel_Iter && level != Xel_Iter_Long) hand_over(solution, lambda, monitor);
        return;
    }
    if (monitor.prints_iterations()) {
        if (solution.name != nullptr) monitor.print<XM_QPNL_EX_MAJOR>(solution.name, solution.iterations);
        else monitor.print<XM_QPNL_EX_MAJ_MIN>(solution.major_iterations, solution.iterations);
    }
    if (level != Xel_NoPrint && level != Xel_Iter) Table(solution, lambda, monitor).print();
}

}  // namespace xel::optim
