// The closing part of the printout: a summary of the run, then each variable and row.
#include <algorithm>
#include <cmath>

#include "optim/sparse_nlp/nonlinear_report.hpp"

namespace xel::optim::sparse {

// solution calls this before it looks at the print level, so the check there doesn't hold the
// summary back.
void NonlinearReport::summary(const NonlinearResult& result, const NonlinearSolution& arrays) const
{
    detail_("\n\n No. of iterations%20ld   Objective value%22.10e", result.iterations, result.objective);
    if (result.infeasible > 0) {
        detail_(" No. of infeasibilities%15ld   Sum of infeas%24.10e", result.infeasible, result.infeasibility);
        // The scaled merit is the violations plus the objective over the weight: violations of
        // 0.5, an objective of 200 and a weight of 1e4 give 0.52. A weight of 0 would divide by
        // zero, hence the test.
        if (result.linear_feasible && result.elastic_weight > 0.0)
            detail_(" Elastic weight            %11.1e   Scaled Merit %24.10e", result.elastic_weight,
                    result.infeasibility + result.objective / result.elastic_weight);
    }
    const FunctionCounts &f = functions_.objective_calls, &c = functions_.constraint_calls;
    // Holds where the caller gives all derivatives and none is estimated; the counts of calls for
    // differencing are left out then.
    const bool has_all = options_.obj_deriv && options_.con_deriv && !functions_.uses_differences();
    if (p_.nonlinear_variables() > 0) {
        detail_(
            " No. of major iterations%14ld   Linear objective%21.10e\n"
            " Penalty parameter%20.3e   Nonlinear objective%18.10e",
            result.majors, result.linear_objective, result.penalty, result.objective - result.linear_objective);
        detail_(" No. of calls to objfun%15ld   No. of calls to confun%15ld", f.all, c.all);
    }
    if (!has_all || (p_.nonlinear_variables() > 0 && !options_.deriv_linesearch))
        detail_(" Calls with modes 1,2 (known g)%7ld   Calls with modes 1,2 (known g)%7ld", f.with_derivatives,
                c.with_derivatives);
    if (!has_all)
        detail_(
            " Calls for forward differencing%7ld   Calls for forward differencing%7ld\n"
            " Calls for central differencing%7ld   Calls for central differencing%7ld",
            f.forward, c.forward, f.central, c.central);
    // State 3 is basic, as in the table in judge. The nonlinear variables come first among all, so
    // the count stops after them.
    const auto basic = static_cast<Integer>(std::count(arrays.state, arrays.state + p_.nonlinear_variables(), 3));
    if (result.superbasics > 0)
        detail_(" No. of superbasics%19ld   No. of basic nonlinears%14ld", result.superbasics, basic);
    // The divisor is at least 1, for a run that ended without iterations. 3 degenerate steps in 40
    // iterations print as 7.50.
    detail_(" No. of degenerate steps%14ld   Percentage%27.2f", degenerate_,
            100.0 * degenerate_ / std::max(result.iterations, 1));
}

// One line of the list. describe fills in the numbers, judge the flag and the state, and solution
// the name, before entry prints it. The three texts are bare pointers, so what they point to must
// live until entry returns.
struct NonlinearReport::Entry {
    Integer number, index;  // of all variables and rows, and beside the line
    bool is_column;
    const char *name, *flag, *state;
    double x, other, lower, upper, multiplier, residual;  // other: the objective's gradient, or the slack of a row
};

// j counts from 0 through the variables and on through the rows. Without names from the caller, n
// = 10 and two nonlinear rows, j = 9 gives X10, j = 11 gives N2 and j = 12 gives L1.
Text NonlinearReport::name(Integer j) const
{
    const Integer i = j - p_.n;
    // At most 8 characters are read, so a name that fills all 8 needs no end mark.
    if (options_.crnames != nullptr) return Text("%.8s", static_cast<const char*>(options_.crnames[j]));
    if (i < 0) return Text("X%-7ld", j + 1);
    // iobj counts from 1, so a 0 there matches no row. The test must come before the next line,
    // which would number the objective's row like the others.
    if (i + 1 == p_.iobj) return Text("%s", p_.has_dummy_row ? "DummyRow" : "Free Row");
    return i < p_.ncnln ? Text("N%-7ld", i + 1) : Text("L%-7ld", i + 1 - p_.ncnln);
}

// A variable, or a row with its slack.
void NonlinearReport::describe(Integer j, const NonlinearSolution& arrays, Entry& e) const
{
    const Integer i = j - p_.n;
    e.number = j + 1;
    e.is_column = i < 0;
    // Here the rows are counted first and the variables after them, unlike in number: with 5 rows,
    // the third variable has number 3 and index 8.
    e.index = e.is_column ? p_.m + j + 1 : i + 1;
    e.x = arrays.x[j];
    e.lower = p_.bl[j];
    e.upper = p_.bu[j];
    e.multiplier = arrays.multipliers[j];
    const double from_lower = e.x - e.lower, from_upper = e.x - e.upper;
    if (e.is_column) {
        // The residual of a variable is its distance from the nearer finite bound, negative beyond
        // it. Between 1 and 10, x = 3 gives 2, x = 9 gives 1 and x = 0.5 gives -0.5.
        const bool to_lower = std::fabs(from_upper) > std::fabs(from_lower) && e.lower > -p_.infinity;
        e.residual = to_lower || !(e.upper < p_.infinity) ? from_lower : e.upper - e.x;
        e.other = arrays.gradient[j];
    } else {
        // A row keeps the sign of the difference, unlike a variable: between 1 and 10, a value of
        // 9 gives -1 and a value of 3 gives 2.
        const double nearest = std::fabs(from_upper) < std::fabs(from_lower) ? from_upper : from_lower;
        // With no finite bound, the distance is about as large as infinity and tells nothing, so
        // the row's value is shown instead. The factor 0.1 leaves room for a large value that
        // shortens the distance.
        e.residual = e.other = std::fabs(nearest) >= 0.1 * p_.infinity ? e.x : nearest;
    }
}

// The letters for a variable or row: its state, and A: it could move at no cost, N: moving it would pay, D: degenerate,
// I: beyond a bound.
void NonlinearReport::judge(Integer state, double sign, double dual_tolerance, Entry& e) const
{
    // Indexed by state: 0 to 3 are passed in, while 4 and 5 are set below for what is fixed, or is
    // marked as at a bound but lies away from both.
    static constexpr const char* states[] = {" LL", " UL", "SBS", " BS", " EQ", " FR"};
    const bool is_nonlinear = !e.is_column && e.index <= p_.ncnln;
    const double tolerance = is_nonlinear ? options_.major_feas_tol : options_.minor_feas_tol;
    const double above_lower = e.x - e.lower, below_upper = e.upper - e.x;
    // How fast the objective improves as the value rises, the way that is open from a lower bound;
    // it is turned round below for an upper one. A multiplier of -0.5 with sign 1 gives 0.5, hence
    // N at a lower bound, but no letter at an upper one.
    double gain = -sign * e.multiplier;
    e.flag = " ";
    if (state < 2) {
        if (state == 1) gain = -gain;
        if (e.lower == e.upper) state = 4;
        else if (above_lower > tolerance && below_upper > tolerance) state = 5;
        // Away from the bounds both directions are open, so the size alone counts. What is fixed
        // can still get A, but not N.
        if (state >= 4) gain = std::fabs(gain);
        if (std::fabs(gain) <= dual_tolerance) e.flag = "A";
        else if (state != 4 && gain > dual_tolerance) e.flag = "N";
    } else {
        if (std::fabs(above_lower) <= tolerance || std::fabs(below_upper) <= tolerance) e.flag = "D";
        if (state == 2 && std::fabs(gain) > dual_tolerance) e.flag = "N";
        if (-above_lower > tolerance || -below_upper > tolerance) e.flag = "I";
    }
    e.state = states[state];
}

void NonlinearReport::heading(bool is_column) const
{
    // The columns follow the formats in entry, so the two must change together. The last wide
    // column is index.
    if (is_narrow())
        print_("\n %8.8s State     Value        Lower Bound   Upper Bound    Lagr Mult   Residual\n",
               is_column ? "Variable" : "Constrnt");
    else if (is_column)
        print_(
            "\n Section 1 - Columns\n\n  Number  .Column. State  ...Activity...  .Obj Gradient.  ..Lower Limit.  "
            "..Upper Limit.  Reduced Gradnt    m+j\n");
    else
        print_(
            "\n Section 2 - Rows\n\n  Number  ...Row.. State  ...Activity...  Slack Activity  ..Lower Limit.  "
            "..Upper Limit.  .Dual Activity    ..i\n");
}

void NonlinearReport::solution(const NonlinearResult& result, const NonlinearSolution& arrays)
{
    summary(result, arrays);
    const Xel_PrintLevel level = options_.print_level;
    if (level == Xel_NoPrint || level == Xel_Iter) return;
    const bool feasible = result.infeasible == 0;
    if (!is_narrow() && !feasible) print_("%41sInfeasibilities%7ld%16.4e", "", result.infeasible, result.infeasibility);
    double size = 0.0;
    // The tolerance grows with the multipliers of the rows, but doesn't fall below major_opt_tol:
    // multipliers of 30, 10, 0 and 0 make it 40 / 2 = 20 times as large.
    for (Integer i = 0; i < p_.m; ++i) size += std::fabs(arrays.multipliers[p_.n + i]);
    const double dual_tolerance = options_.major_opt_tol * std::max(1.0, size / std::sqrt(1.0 * p_.m));
    const double sign = feasible && options_.direction == Xel_Maximize ? -1.0 : 1.0;

    for (Integer j = 0; j < p_.n + p_.m; ++j) {
        // The heading must come before the next test, or it would be lost with the first nonlinear
        // row where that is skipped.
        if (j == 0 || j == p_.n) heading(j == 0);
        if (j >= p_.n && j < p_.n + p_.ncnln && !result.linear_feasible) continue;
        Entry e{};
        describe(j, arrays, e);
        judge(arrays.state[j], sign, dual_tolerance, e);
        // Keeps the characters alive until entry has printed them, as e.name merely points to
        // them.
        const Text its_name = name(j);
        e.name = its_name;
        entry(e);
    }
}

void NonlinearReport::entry(const Entry& e) const
{
    // The wide layout takes bounds from a tenth of infinity on as none: where that is 1e20, a
    // lower bound of -5e19 shows as None there, but as a number in the narrow layout.
    const double infinity = (is_narrow() ? 1.0 : 0.1) * p_.infinity;
    const bool has_lower = e.lower > -infinity, has_upper = e.upper < infinity;
    if (is_narrow()) {
        const Text lower = has_lower ? Text("%13.5e", e.lower) : Text("      None   ");
        const Text upper = has_upper ? Text("%13.5e", e.upper) : Text("      None   ");
        const Text residual =
            e.is_column && !has_lower && !has_upper ? Text("            ") : Text("%12.4e", e.residual);
        return print_(" %8.8s %1.1s %3.3s %14.6e %s %s %12.4e %s", e.name, e.flag, e.state, e.x,
                      static_cast<const char*>(lower), static_cast<const char*>(upper), e.multiplier,
                      static_cast<const char*>(residual));
    }
    // The bounds become a text of their own first, since from none to two values go into them
    // while the rest of the line stays the same.
    const auto line = [&](const char* bounds, auto... values) {
        const Text known(bounds, values...);
        print_("%8ld  %8.8s %1.1s %3.3s %16.8e %16.8e%s%16.8e %7ld", e.number, e.name, e.flag, e.state, e.x, e.other,
               static_cast<const char*>(known), e.multiplier, e.index);
    };
    if (has_lower && has_upper) line(" %16.8e %16.8e ", e.lower, e.upper);
    else if (has_upper) line("       None     %16.8e ", e.upper);
    else if (has_lower) line(" %16.8e       None     ", e.lower);
    else line("       None            None     ");
}

}  // namespace xel::optim::sparse
