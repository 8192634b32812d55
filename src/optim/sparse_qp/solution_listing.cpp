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

struct ProgramReport::Line {
    Integer j, number;  // in its section, from 1
    bool is_column;
    char name[9];
    const char *key, *state;
    double x, lower, upper, multiplier;
    double gradient;  // of the objective, for a column
    double residual;
};

void name_variable(Integer j, Integer n, Integer iobj, char* const names[], char name[9])
{
    const bool is_column = j < n;
    const Integer number = is_column ? j + 1 : j - n + 1;
    if (names != nullptr) std::snprintf(name, 9, "%s", names[j]);
    else if (!is_column && number == iobj) std::snprintf(name, 9, "Free Row");
    else if (number > 99999999) std::snprintf(name, 9, "********");
    else if (number > 9999999) std::snprintf(name, 9, "%ld", static_cast<long>(number));
    else {
        const int length = std::snprintf(name, 9, "%c%ld", is_column ? 'X' : 'R', static_cast<long>(number));
        std::fill(name + length, name + 8, '.');
        name[8] = '\0';
    }
}

const char* name_of_status(Integer status, bool is_feasible_point)
{
    static constexpr const char* names[] = {"Proceeding  ", "Optimal soln", "Weak soln   ", "Unbounded   ",
                                            "Infeasible  ", "Excess itns ", "Error condn ", "Feasble soln"};
    return names[status == 1 && is_feasible_point ? 7 : status];
}

namespace {

struct Flags {
    const char *key, *state;
};
// gain: what moving the variable off its lower bound would gain. below, above: how far it is beyond its bounds.
Flags judge(Integer state, bool is_fixed, double gain, double below, double above, double tolerance,
            double dual_tolerance)
{
    static constexpr const char* names[] = {" LL ", " UL ", "SBS ", " BS ", " EQ ", " FR "};
    const char* key = " ";
    if (state < 2) {
        if (state == 1) gain = -gain;
        if (is_fixed) state = 4;
        else if (-below > tolerance && -above > tolerance) state = 5;
        if (state >= 4) gain = std::fabs(gain);
        if (std::fabs(gain) <= dual_tolerance) key = "A";
        if (state != 4 && gain > dual_tolerance) key = "N";
    } else {
        if (std::fabs(below) <= tolerance || std::fabs(above) <= tolerance) key = "D";
        if (state == 2 && std::fabs(gain) > dual_tolerance) key = "N";
        if (below > tolerance || above > tolerance) key = "I";
    }
    return {key, names[state]};
}

double cost_of(Integer j, const GivenProgram& given)
{
    for (Integer k = given.ka[j]; k < given.ka[j + 1]; ++k)
        if (given.ha[k] == given.iobj) return given.a[k];
    return 0.0;
}

}  // namespace

void ProgramReport::solution(const ReportedSolution& s)
{
    const Xel_PrintLevel level = options_.print_level;
    if (level == Xel_NoPrint || level == Xel_Iter || level == Xel_Iter_Long) return;
    if (prints_all()) describe(s.ending);
    const double sign = s.feasible && !options_.minimize ? 1.0 : -1.0, infinity = options_.inf_bound;
    for (Integer j = 0; j < given_.n + given_.m; ++j) {
        Line line{};
        line.j = j;
        line.is_column = j < given_.n;
        line.number = line.is_column ? j + 1 : j - given_.n + 1;
        if (prints() && line.number == 1) {
            if (!prints_long()) print<XM_SPQP_SOL_HEAD>(line.is_column ? "Variable" : "Constrnt");
            else if (line.is_column) print<XM_SPQP_COL_SOL_HEAD_LONG>();
            else print<XM_SPQP_ROW_SOL_HEAD_LONG>();
        }
        name_variable(j, given_.n, given_.iobj, options_.crnames, line.name);
        line.x = s.x[j];
        line.lower = given_.bl[j];
        line.upper = given_.bu[j];
        line.multiplier = s.multipliers[j];
        if (line.is_column) line.gradient = cost_of(j, given_) + (s.feasible && j < s.slope_length ? s.slope[j] : 0.0);

        const double from_lower = line.x - line.lower, to_upper = line.upper - line.x;
        const Flags flags =
            judge(s.state[j], line.lower == line.upper, sign * s.multipliers[j] * s.scale[j], -from_lower / s.scale[j],
                  -to_upper / s.scale[j], options_.ftol, options_.optim_tol * s.dual_norm);
        line.key = flags.key;
        line.state = flags.state;
        if (line.is_column) {
            const bool nearer_lower = std::fabs(from_lower) < std::fabs(to_upper);
            line.residual =
                (nearer_lower && line.lower > -infinity) || !(line.upper < infinity) ? from_lower : to_upper;
        } else {
            const double nearest = std::fabs(to_upper) < std::fabs(from_lower) ? -to_upper : from_lower;
            line.residual = std::fabs(nearest) < 0.1 * infinity ? nearest : line.x;
        }
        if (prints()) print_line(line);
        else hand_over(line);
    }
}

void ProgramReport::describe(ProgramEnding ending)
{
    // In the order of their numbers from 1 on; any other is an error.
    static constexpr ProgramEnding endings[] = {ProgramEnding::optimal, ProgramEnding::weak, ProgramEnding::unbounded,
                                                ProgramEnding::infeasible, ProgramEnding::iteration_limit};
    const auto status = static_cast<Integer>(std::find(std::begin(endings), std::end(endings), ending) - endings) + 1;
    print<XM_PROB_DESCR>(options_.prob_name, name_of_status(status, given_.aim() == Aim::feasible_point),
                         options_.obj_name, options_.minimize ? "minimizing" : "maximizing", options_.rhs_name,
                         options_.bnd_name, options_.range_name);
}

void ProgramReport::print_line(const Line& line)
{
    const bool has_lower = line.lower > -options_.inf_bound, has_upper = line.upper < options_.inf_bound;
    const Text lower = has_lower ? Text("%13.4e", line.lower) : Text("         None");
    const Text upper = has_upper ? Text("%13.4e", line.upper) : Text("         None");
    if (prints_long()) {
        print<XM_SPQP_SOL_LINE_LONG>(line.j + 1, line.name, line.key, line.state, line.x,
                                     line.is_column ? line.gradient : line.residual, lower, upper, line.multiplier,
                                     line.is_column ? given_.m + line.number : line.number);
    } else {
        const bool is_free = line.is_column && !has_lower && !has_upper;
        const Text residual = is_free ? Text("           ") : Text("%11.3e", line.residual);
        print<XM_SPQP_SOL_LINE>(line.name, line.key, line.state, line.x, lower, upper, line.multiplier, residual);
    }
}

void ProgramReport::hand_over(const Line& line)
{
    Xel_Search_Report report;
    e04paz(&report);
    char name[9], key[2], state[5];
    std::snprintf(name, sizeof name, "%s", line.name);
    std::snprintf(key, sizeof key, "%s", line.key);
    std::snprintf(state, sizeof state, "%s", line.state);
    report.m = given_.m;
    report.n = given_.n;
    report.sol_is_col = line.is_column;
    report.sol_index = line.number;
    report.sol_name = name;
    report.sol_flag = key;
    report.sol_key = state;
    report.sol_value = line.x;
    report.sol_lower = line.lower;
    report.sol_upper = line.upper;
    report.sol_lambda = line.multiplier;
    report.sol_objg = line.gradient;
    comm_->solution_report = TRUE;
    comm_->iter_report = FALSE;
    options_.print_fun(&report, comm_);
    comm_->solution_report = FALSE;
}

}  // namespace xel::optim::sparse
