// The solution, column by column and row by row.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <iterator>

#include "frame/text.hpp"
#include "optim/sparse_qp/printed_words.hpp"
#include "optim/sparse_qp/program_report.hpp"

namespace xel::optim::sparse {

// Writes at most 8 characters and the terminating null. A given name is cut to 8 and not padded;
// names is indexed like j, so row names follow those of the n columns. Without names, columns and
// rows are numbered from 1: with n = 3, j = 4 is row 2 and becomes "R2......". The row iobj, also
// counted from 1, gets its own words, and a number of 8 digits leaves no room for the letter.
void name_variable(Integer j, Integer n, Integer iobj, char* const names[], char name[9])
{
    const bool is_column = j < n;
    const Integer number = is_column ? j + 1 : j - n + 1;
    if (names != nullptr) std::snprintf(name, 9, "%s", names[j]);
    else if (!is_column && number == iobj) std::snprintf(name, 9, "Free Row");
    else if (number > 99999999) std::snprintf(name, 9, "********");
    else if (number > 9999999) std::snprintf(name, 9, "%ld", static_cast<long>(number));
    else {
        // The dots overwrite the null that snprintf has put behind the digits, so it has to be set
        // again at the end. With 7 digits the length is 8 and nothing is filled.
        const int length = std::snprintf(name, 9, "%c%ld", is_column ? 'X' : 'R', static_cast<long>(number));
        std::fill(name + length, name + 8, '.');
        name[8] = '\0';
    }
}

// Status indexes the table directly and must lie in its range. An optimum of a problem that only
// asks for a feasible point gets the last entry instead of "Optimal soln".
const char* name_of_status(Integer status, bool is_feasible_point)
{
    static constexpr const char* names[] = {"Proceeding  ", "Optimal soln", "Weak soln   ", "Unbounded   ",
                                            "Infeasible  ", "Excess itns ", "Error condn ", "Feasble soln"};
    return names[status == 1 && is_feasible_point ? 7 : status];
}

namespace {

struct Flags {
    char key[2], state[5];
};
// gain: what moving the variable off its lower bound would gain. below, above: how far it is beyond its bounds.
Flags judge(Integer state, bool is_fixed, double gain, double below, double above, double tolerance,
            double dual_tolerance)
{
    // Indexed by state. The caller's 0 and 1 stand for a variable at its lower or upper bound,
    // which the first branch below may turn into 4 or 5.
    static constexpr const char* names[] = {" LL ", " UL ", "SBS ", " BS ", " EQ ", " FR "};
    char key = ' ';
    if (state < 2) {
        // From the upper bound the variable can only move down, so the gain changes its sign.
        if (state == 1) gain = -gain;
        // Being fixed goes first. Otherwise a variable that is inside both bounds by more than the
        // tolerance isn't at a bound at all.
        if (is_fixed) state = 4;
        else if (-below > tolerance && -above > tolerance) state = 5;
        // A fixed or free variable has no preferred direction, so only the size of the gain
        // counts.
        if (state >= 4) gain = std::fabs(gain);
        if (std::fabs(gain) <= dual_tolerance) key = 'A';
        // A fixed variable can't move, so a gain there is no sign that the point isn't optimal.
        if (state != 4 && gain > dual_tolerance) key = 'N';
    } else {
        // Later tests override earlier ones: being beyond a bound outweighs a gain, which
        // outweighs lying on a bound. With the lower bound 0 and the value -1, below is 1 and the
        // key ends as I.
        if (std::fabs(below) <= tolerance || std::fabs(above) <= tolerance) key = 'D';
        if (state == 2 && std::fabs(gain) > dual_tolerance) key = 'N';
        if (below > tolerance || above > tolerance) key = 'I';
    }
    Flags flags{{key}, ""};
    std::strcpy(flags.state, names[state]);
    return flags;
}

}  // namespace

void ProgramReport::solution(const ReportedSolution& s)
{
    const Xel_PrintLevel level = options_.print_level;
    if (level == Xel_NoPrint || level == Xel_Iter || level == Xel_Iter_Long) return;
    if (prints_all()) describe(s.ending);
    // Turns a multiplier into a gain for judge. Without a feasible point the sign is that of
    // minimising, whatever the option says.
    const double sign = s.feasible && !options_.minimize ? 1.0 : -1.0;
    for (Integer j = 0; j < given_.n + given_.m; ++j) {
        Xel_Search_Report line;
        e04paz(&line);
        line.m = given_.m;
        line.n = given_.n;
        line.sol_is_col = j < given_.n;
        line.sol_index = line.sol_is_col ? j + 1 : j - given_.n + 1;
        line.sol_value = s.x[j];
        line.sol_lower = given_.bl[j];
        line.sol_upper = given_.bu[j];
        line.sol_lambda = s.multipliers[j];
        // The linear cost, plus the slope of the nonlinear function for the first slope_length
        // columns. Rows have none.
        line.sol_objg = line.sol_is_col ? given_.cost(j) + (s.feasible && j < s.slope_length ? s.slope[j] : 0.0) : 0.0;
        char name[9];
        name_variable(j, given_.n, given_.iobj, options_.crnames, name);
        // Judged in scaled units: multipliers are multiplied by the scale, distances divided by
        // it. With the scale 10, a value 1e-5 below its bound counts as 1e-6 against ftol.
        Flags flags =
            judge(s.state[j], line.sol_lower == line.sol_upper, sign * s.multipliers[j] * s.scale[j],
                  (line.sol_lower - line.sol_value) / s.scale[j], (line.sol_value - line.sol_upper) / s.scale[j],
                  options_.ftol, options_.optim_tol * s.dual_norm);
        // The line points into buffers of this turn of the loop, so a printing function must not
        // keep these pointers.
        line.sol_name = name;
        line.sol_flag = flags.key;
        line.sol_key = flags.state;
        if (prints()) {
            print_line(line);
            continue;
        }
        // Tells the caller's function which kind of line it gets; the flag is up only during the
        // call.
        comm_->solution_report = TRUE;
        comm_->iter_report = FALSE;
        options_.print_fun(&line, comm_);
        comm_->solution_report = FALSE;
    }
}

void ProgramReport::describe(ProgramEnding ending)
{
    // In the order of their numbers from 1 on; any other is an error.
    static constexpr ProgramEnding endings[] = {ProgramEnding::optimal, ProgramEnding::weak, ProgramEnding::unbounded,
                                                ProgramEnding::infeasible, ProgramEnding::iteration_limit};
    // An ending that isn't in the list is found at position 5, which gives 6, "Error condn".
    const auto status = static_cast<Integer>(std::find(std::begin(endings), std::end(endings), ending) - endings) + 1;
    print<XM_PROB_DESCR>(options_.prob_name, name_of_status(status, given_.aim() == Aim::feasible_point),
                         options_.obj_name, options_.minimize ? "minimizing" : "maximizing", options_.rhs_name,
                         options_.bnd_name, options_.range_name);
}

// How far the variable or row is from its nearer bound.
double ProgramReport::residual(const Xel_Search_Report& line) const
{
    // For a column both distances are positive inside the bounds. With bounds 0 and 10, a column
    // at 8 gives 2, but a row at 8 gives 8 - 10 = -2.
    const double from_lower = line.sol_value - line.sol_lower, to_upper = line.sol_upper - line.sol_value;
    const double infinity = options_.inf_bound;
    const bool nearer_lower = std::fabs(from_lower) < std::fabs(to_upper);
    if (line.sol_is_col)
        return (nearer_lower && line.sol_lower > -infinity) || !(line.sol_upper < infinity) ? from_lower : to_upper;
    const double nearest = std::fabs(to_upper) < std::fabs(from_lower) ? line.sol_value - line.sol_upper : from_lower;
    // With no bound near, the distance would be about as large as the infinity, so the row's value
    // stands in for it.
    return std::fabs(nearest) < 0.1 * infinity ? nearest : line.sol_value;
}

void ProgramReport::print_line(const Xel_Search_Report& line)
{
    const bool is_column = line.sol_is_col != FALSE;
    // Index 1 comes twice, at the first column and at the first row, so each part gets its
    // heading.
    if (line.sol_index == 1) {
        if (!prints_long()) print<XM_SPQP_SOL_HEAD>(is_column ? "Variable" : "Constrnt");
        else if (is_column) print<XM_SPQP_COL_SOL_HEAD_LONG>();
        else print<XM_SPQP_ROW_SOL_HEAD_LONG>();
    }
    const bool has_lower = line.sol_lower > -options_.inf_bound, has_upper = line.sol_upper < options_.inf_bound;
    // As wide as the number it replaces, which keeps the columns of the listing aligned.
    const Text lower = has_lower ? Text("%13.4e", line.sol_lower) : Text("         None");
    const Text upper = has_upper ? Text("%13.4e", line.sol_upper) : Text("         None");
    if (prints_long()) {
        // The first number counts rows after columns, the last one columns after rows. With n = 3
        // and m = 2, row 1 shows 4 and 1, column 1 shows 1 and 3.
        print<XM_SPQP_SOL_LINE_LONG>(is_column ? line.sol_index : line.n + line.sol_index, line.sol_name, line.sol_flag,
                                     line.sol_key, line.sol_value, is_column ? line.sol_objg : residual(line), lower,
                                     upper, line.sol_lambda, is_column ? line.m + line.sol_index : line.sol_index);
    } else {
        const bool is_free = is_column && !has_lower && !has_upper;
        const Text distance = is_free ? Text("           ") : Text("%11.3e", residual(line));
        print<XM_SPQP_SOL_LINE>(line.sol_name, line.sol_flag, line.sol_key, line.sol_value, lower, upper,
                                line.sol_lambda, distance);
    }
}

}  // namespace xel::optim::sparse
