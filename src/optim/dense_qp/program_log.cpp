/*
 * Prints the course and the result of a run, or hands the figures to the caller's print function
 * where there is one. The solver passes its StepRecord to iteration after a step, and to
 * multipliers when it looks for a constraint to release. Both tell the pending events first and
 * clear them, so an event is told by whichever call comes next. The log reads the program and its
 * working set in place and shows them as they are at the call. report_solution needs no log
 * object: it works from the final point and the multipliers of all constraints.
 */
#include "optim/dense_qp/program_log.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

struct Conditions {
    double t, rz;
};
Conditions conditions_of(const QuadraticProgram& at)
{
    Conditions conditions{at.set.condition_of_t(), 1.0};
    // Without a reduced Hessian, or with no columns in use, rz stays 1. Otherwise the diagonal
    // alone gives the figure: elements between 0.5 and 8 make it 16.
    if (at.set.hessian != nullptr && at.set.nrz > 0) {
        const Extremes sizes = extremes(at.set.nrz, at.set.hessian->diagonal());
        conditions.rz = bounded_quotient(sizes.largest, sizes.smallest);
    }
    return conditions;
}

// A column of a table, as far as it has elements there.
template <class Print>
Text field(bool there, int width, Print print)
{
    // print runs only where the element exists, so callers can index an array in it with an i that
    // is past the end in other lines. The blanks keep the later columns in place, so width has to
    // equal what print's format yields.
    return there ? print() : Text("%*s", width, "");
}

}  // namespace

void ProgramLog::iteration(StepRecord& record)
{
    if (monitor_.print_fun != nullptr) return hand_over(record, &Xel_Comm::iter_report);
    events(record);
    // Comes after events, since trouble with the placement of x is told at levels that show no
    // iterations, too; only Xel_NoPrint holds it back.
    if (is_quiet()) return;
    if (monitor_.prints_constraints()) monitor_.print<XM_ITERATION_PROB>(program_.name, program_.iterations);
    // One heading serves the whole run, unless tables of constraints separate the lines: then each
    // line gets its own.
    if (heading_is_due_ || monitor_.prints_constraints()) heading();
    if (monitor_.print_level == Xel_Iter || monitor_.print_level == Xel_Soln_Iter) line<XM_ITER_VALUES_SHORT>(record);
    else long_line(record);
    if (monitor_.prints_constraints()) point();
    heading_is_due_ = false;
}

void ProgramLog::multipliers(StepRecord& record)
{
    if (monitor_.print_fun != nullptr) return hand_over(record, &Xel_Comm::multiplier_report);
    events(record);
    if (monitor_.prints_constraints()) multiplier_table();
}

void ProgramLog::events(StepRecord& record)
{
    if (title_is_due_ && !is_quiet()) {
        monitor_.print<XM_OPT_RES>(solver_);
        title_is_due_ = false;
    }
    if (monitor_.print_level != Xel_NoPrint) {
        if (record.misplaced) monitor_.print<XM_NOT_SATISFY>();
        if (record.refined_con > 0) monitor_.print<XM_REFACTOR>(record.refined_error, record.refined_con);
        if (record.feasible && !is_quiet()) monitor_.print<XM_ITER_FEASIBLE>(program_.iterations);
    }
    // Cleared even if the level let nothing be printed, so that a later call doesn't tell them as
    // news.
    record.misplaced = record.feasible = false;
    record.refined_con = 0;
}

// ---- The line of an iteration ----

void ProgramLog::heading() const
{
    // The same test as in iteration: if one changes without the other, the heading no longer fits
    // the columns below it.
    if (monitor_.print_level == Xel_Iter || monitor_.print_level == Xel_Soln_Iter) {
        if (program_.is("FP")) monitor_.print<XM_ITER_HEAD_FP_SHORT>();
        else monitor_.print<XM_ITER_HEAD_SHORT>();
    } else {
        if (program_.is("FP")) monitor_.print<XM_ITER_HEAD_FP_LONG>();
        else if (program_.is("LP")) monitor_.print<XM_ITER_HEAD_LP_LONG>();
        else monitor_.print<XM_ITER_HEAD_QP_LONG>();
    }
}

template <Integer Format, class... Further>
void ProgramLog::line(const StepRecord& record, Further... further) const
{
    // The columns of Z that the steps leave out.
    const Integer nart = set_.nz() - set_.nrz;
    monitor_.print<Format>(program_.iterations, record.shown_jdel(set_), record.letter_of_jdel(), record.jadd,
                           record.letter_of_jadd(set_.state), record.alfa, program_.numinf, program_.value,
                           set_.n - set_.nfree, set_.nactiv, nart, set_.nrz, record.grznrm, further...);
}

void ProgramLog::long_line(const StepRecord& record) const
{
    // A release is followed by a step before the next line is due, so one line can show both the
    // constraint that left and the one that came. Either format fills the 15 places: 4 + 1 + 10
    // with a count, or five blanks and 10 when notopt is 0.
    const Text released = field(record.jdel != 0, 15, [&] {
        return record.notopt > 0 ? Text("%4ld %10.2e", record.notopt, record.multiplier)
                                 : Text("     %10.2e", record.multiplier);
    });
    const Conditions conditions = conditions_of(program_);
    if (!program_.is("QP")) return line<XM_ITER_VALUES_LP_LONG>(record, released, conditions.t);
    // The set has no Hessian while a quadratic program still looks for a feasible point, even
    // though program_.hessian exists: both columns stay blank then.
    const bool has_r = set_.hessian != nullptr && set_.nrz > 0;
    const Text cond_rz = field(has_r, 8, [&] { return Text("%8.1e", conditions.rz); });
    const Text rzz = field(has_r && !program_.hessian->is_definite(), 9,
                           [&] { return Text("%9.1e", program_.hessian->curvature()); });
    line<XM_ITER_VALUES_QP_LONG>(record, released, conditions.t, cond_rz, rzz);
}

// ---- Tables ----

void ProgramLog::point() const
{
    const bool is_full = monitor_.print_level == Xel_Soln_Iter_Full, has_rows = set_.nclin > 0;
    // The title and the format of the lines are chosen separately from these flags and have to
    // agree. Titles 1 and 5 share the first format, in which the column of T is blank if the set
    // holds no rows. Below the full level the third format is used even without linear
    // constraints, with blanks for A x.
    const bool has_t = is_full && set_.nactiv > 0, has_r = is_full && set_.hessian != nullptr && set_.nrz > 0;
    if (has_t && has_r) monitor_.print<XM_X_TITLE_1>();
    else if (has_r && has_rows) monitor_.print<XM_X_TITLE_5>();
    else if (has_r) monitor_.print<XM_X_TITLE_6>();
    else if (has_t) monitor_.print<XM_X_TITLE_2>();
    else if (has_rows || !is_full) monitor_.print<XM_X_TITLE_3>();
    else monitor_.print<XM_X_TITLE_4>();

    // Variables and linear constraints stand side by side, so the longer list sets the number of
    // lines: with n = 3 and nclin = 5 the last two have no x.
    const Integer rows = std::max(set_.n, set_.nclin);
    for (Integer i = 0; i < rows; ++i) {
        const auto value = [&](const double values[], const Integer state[]) {
            return [=] { return Text("%14.5e %4ld", values[i], state[i]); };
        };
        const Text x = field(i < set_.n, 19, value(program_.x, set_.state));
        const Text ax = field(i < set_.nclin, 19, value(program_.ax, set_.state + set_.n));
        const Text t = field(has_t && i < set_.nactiv, 14, [&] { return Text("%14.5e", set_.diagonal_of_t()[i]); });
        const Text r = field(has_r && i < set_.nrz, 14, [&] { return Text("%14.5e", set_.hessian->diagonal()[i]); });
        if (has_r && has_rows) monitor_.print<XM_X_VALUES_1>(i + 1, x, ax, t, r);
        else if (has_r) monitor_.print<XM_X_VALUES_6>(i + 1, x, r);
        else if (has_t) monitor_.print<XM_X_VALUES_2>(i + 1, x, ax, t);
        else if (has_rows || !is_full) monitor_.print<XM_X_VALUES_3>(i + 1, x, ax);
        else monitor_.print<XM_X_VALUES_4>(i + 1, x);
    }
    monitor_.print<XM_END_LINE>();
}

void ProgramLog::multiplier_table() const
{
    const Integer bounds = set_.n - set_.nfree, rows = set_.nactiv, columns = set_.nz() - set_.nrz;
    if (bounds + rows + columns == 0) return;

    // Which of the ten headings, by the groups that are there.
    constexpr Integer with_rows[2][2][2] = {{{-1, 6}, {7, 4}}, {{5, 3}, {2, 1}}};
    // Two bounds, no rows and one column give with_rows[1][0][1] = 3. The -1 stands for no group
    // at all, which has returned above.
    const Integer layout = set_.nclin > 0 ? with_rows[bounds > 0][rows > 0][columns > 0]
                         : bounds == 0    ? 10
                         : columns > 0    ? 8
                                          : 9;
    monitor_.print<XM_MULT_TITLE>();
    for (const Integer heading : {XM_CONSTRAINT_1, XM_CONSTRAINT_LINE_1, XM_MULTIPLIER_1}) {
        // The variants of a heading line have successive keys, so layout 3 is the first key plus
        // 2. As the key is known only at run time, it can't be a template argument of print and
        // goes to x04baz directly.
        const Integer key = heading + layout - 1;
        x04baz(monitor_.output, e04_formats[key], key, nullptr);
    }
    for (Integer i = 0; i < std::max({bounds, rows, columns}); ++i) {
        const Text bound = field(i < bounds, 17, [&] {
            // rlam holds the multipliers of the set's rows first and those of the bounds behind
            // them; in kx the fixed variables follow the nfree free ones.
            return Text("%4ld  %11.2e", set_.kx[set_.nfree + i], program_.rlam[set_.nactiv + i]);
        });
        const Text row = field(i < rows, 18, [&] { return Text(" %4ld  %11.2e", set_.kactiv[i], program_.rlam[i]); });
        const Text column = field(i < columns, 11, [&] { return Text("%11.2e", program_.gq()[set_.nrz + i]); });
        if (set_.nclin > 0) monitor_.print<XM_MULT_VALUES_1>(bound, row, column);
        else monitor_.print<XM_MULT_VALUES_2>(bound, column);
    }
}

// ---- Reports to a print function ----

void ProgramLog::hand_over(StepRecord& record, Boolean Xel_Comm::*kind)
{
    // At a quiet level the function isn't called, but the events are cleared below all the same.
    if (!is_quiet()) {
        Xel_Search_Report report;
        e04paz(&report);
        const Integer bounds = set_.n - set_.nfree;
        const Conditions conditions = conditions_of(program_);
        report.prob_str = program_.name;
        report.iter = program_.iterations;
        report.n = set_.n;
        report.nclin = set_.nclin;
        report.nart = set_.nz() - set_.nrz;
        report.nrz = set_.nrz;
        report.jdel = record.shown_jdel(set_);
        report.jadd = record.jadd;
        report.ninf = program_.numinf;
        report.step = record.alfa;
        report.f = program_.value;
        report.bnd = bounds;
        report.lin = set_.nactiv;
        report.nopt = record.notopt;
        report.min_lm = record.multiplier;
        report.norm_gz = record.grznrm;
        report.qp_cond_t = conditions.t;
        if (set_.nactiv > 0) {
            // Like x, ax and state below, this points into the solver's own arrays: a print
            // function that wants to keep the figures has to copy them, since later steps change
            // them.
            report.t = const_cast<double*>(set_.upper_t().first);
            report.tdt = static_cast<Integer>(set_.upper_t().down);
        }
        if (set_.hessian != nullptr && set_.nrz > 0) {
            report.has_r = TRUE;
            report.r = set_.hessian->r.first;
            report.tdr = static_cast<Integer>(set_.hessian->r.down);
            report.qp_cond_rz = conditions.rz;
            // Given for a definite matrix as well, where the printed line leaves it blank.
            report.qp_rzz = program_.hessian->curvature();
        }
        report.x = program_.x;
        report.ax = program_.ax;
        report.state = set_.state;
        report.bnd_index = set_.kx + set_.nfree;
        report.lin_index = set_.kactiv;
        // The report wants the bounds first, the reverse of rlam. With two rows and three bounds,
        // rlam[2..4] goes to work[0..2] and rlam[0..1] to work[3..4], matching bnd_index followed
        // by lin_index. What work held before is lost.
        std::copy_n(program_.rlam + set_.nactiv, bounds, program_.work);
        std::copy_n(program_.rlam, set_.nactiv, program_.work + bounds);
        report.lambda = program_.work;
        report.art_lambda = program_.gq() + set_.nrz;
        report.event_r = record.refined_con > 0;
        report.refinement_con = record.refined_con;
        report.refinement_viol = record.refined_error;
        report.feasible = record.feasible;
        report.not_satisfied = record.misplaced;
        // Iterations and multipliers share this flag, so just one report of the log counts as the
        // first, whichever kind it is.
        report.first_report = title_is_due_;

        Xel_Comm& comm = *monitor_.comm;
        // Set only during the call: this is how the function tells the kinds of report apart.
        comm.*kind = TRUE;
        monitor_.print_fun(&report, &comm);
        comm.*kind = FALSE;
        title_is_due_ = false;
    }
    record.misplaced = record.feasible = false;
    record.refined_con = 0;
}

// ---- The solution ----

namespace {

void print_row(const QuadraticProgram& at, std::ptrdiff_t j, double multiplier, const Monitor& monitor)
{
    const LinearConstraints& constraints = at.constraints;
    const Integer n = constraints.n;
    const double value = constraints.value(j, at.x, at.ax), lower = constraints.bl[j], upper = constraints.bu[j];
    // The distance to the nearer bound, negative where it is violated: between 1 and 4, a value of
    // 3 gives 1 and a value of 5 gives -1. A tie goes to the lower bound.
    const double residual = std::fabs(upper - value) < std::fabs(value - lower) ? upper - value : value - lower;
    // Counts from 1, and anew for the linear constraints: with n = 3, j = 4 is number 2.
    const Integer number = static_cast<Integer>(j < n ? j : j - n) + 1;
    // Two letters for each state from -2 to 4: -2 gives "--", 0 gives "FR", 4 gives "TF". The
    // pointer runs on to the end of the string, so a message has to limit itself to two
    // characters.
    const char* const state = "--++FRLLULEQTF" + 2 * (at.set.state[j] + 2);

    if (j < n) monitor.print<XM_QP_V>();
    else monitor.print<XM_QP_L>();
    const bool has_lower = constraints.has_lower(j), has_upper = constraints.has_upper(j);
    if (has_lower && has_upper) monitor.print<XM_BOTH_BOUND>(number, state, value, lower, upper, multiplier, residual);
    else if (has_lower) monitor.print<XM_LOW_BOUND>(number, state, value, lower, multiplier, residual);
    else if (has_upper) monitor.print<XM_UP_BOUND>(number, state, value, upper, multiplier, residual);
    else monitor.print<XM_NO_BOUND>(number, state, value, multiplier, residual);
}

void print_outcome(const QuadraticProgram& at, Xel_EndState endstate, const Monitor& monitor)
{
    monitor.print<XM_EXIT_ITER>(at.iterations);
    if (endstate == Xel_Hess_Too_Big) return;
    if (endstate == Xel_Feasible) monitor.print<XM_FEASIBLE>();
    if (endstate == Xel_Optimal) monitor.print<XM_OPT_SOLN>(at.name);
    // While constraints are violated, value is the sum of the violations and no objective, hence
    // the different messages.
    if (at.numinf == 0 && !at.is("FP")) monitor.print<XM_FINAL_OBJ>(at.name, at.value);
    if (at.numinf > 0 && endstate == Xel_Infeasible) monitor.print<XM_MIN_SUMINF>(at.value);
    if (at.numinf > 0 && endstate != Xel_Infeasible) monitor.print<XM_FINAL_SUMINF>(at.value);
}

}  // namespace

void report_solution(const QuadraticProgram& at, Xel_EndState endstate, double lambda[], const Monitor& monitor)
{
    const Xel_PrintLevel level = monitor.print_level;
    if (level == Xel_NoPrint || level == Xel_Iter || level == Xel_Iter_Long) return;
    const LinearConstraints& constraints = at.constraints;
    if (monitor.print_fun == nullptr) {
        monitor.print<XM_SOLN_RES>();
        monitor.print<XM_QP_VAR_HEAD>();
        for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
            // Reached only if there are linear constraints, so that no empty table gets a heading.
            if (j == constraints.n) monitor.print<XM_QP_LCON_HEAD>();
            print_row(at, j, lambda[j], monitor);
        }
        return print_outcome(at, endstate, monitor);
    }

    Xel_Search_Report report;
    e04paz(&report);
    report.prob_str = at.name;
    report.iter = at.iterations;
    report.n = constraints.n;
    report.nclin = constraints.nclin;
    report.x = at.x;
    report.ax = at.ax;
    report.bl = const_cast<double*>(constraints.bl);
    report.bu = const_cast<double*>(constraints.bu);
    report.state = at.set.state;
    // Ordered by constraint, variables first, whereas hand_over goes by the working set.
    report.lambda = lambda;
    report.f = at.value;
    report.endstate = endstate;
    Xel_Comm& comm = *monitor.comm;
    comm.solution_report = TRUE;
    monitor.print_fun(&report, &comm);
    comm.solution_report = FALSE;
}

}  // namespace xel::optim
