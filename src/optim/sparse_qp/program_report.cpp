/*
 * Turns the events of a sparse solve into printed lines or, for iterations, into calls of the
 * user's print function. The solver calls the methods as things happen: statistics, scaling and
 * crash first, then iterations and factorisations, and at last the summary and the outcome.
 * iteration() keeps the number of the latest iteration, which later messages quote, and counts
 * lines to know when the table needs a new heading; a factorisation that prints its details asks
 * for one too. Most methods decide by the print level whether they have anything to say.
 */
#include "optim/sparse_qp/program_report.hpp"

#include <algorithm>

namespace xel::optim::sparse {

// ---- Before the iterations ----

void ProgramReport::statistics(const MatrixStatistics& matrix)
{
    if (!prints_all()) return;
    const auto line = [&](const char* name, Integer all, const BoundKinds& kinds) {
        print<XM_MAT_STATS>(name, all, kinds.normal, kinds.free, kinds.fixed, kinds.bounded);
    };
    print<XM_MAT_STATS_HEAD>();
    line("Rows   ", given_.m, matrix.rows);
    line("Columns", given_.n, matrix.columns);
    // The density in percent: 30 elements in 10 rows and 20 columns give 15. Starting from 100.0
    // and dividing twice keeps the product of m and n out of integer arithmetic, where it could
    // overflow.
    print<XM_MAT_DETAILS>(matrix.elements, 100.0 * matrix.elements / given_.m / given_.n, matrix.largest,
                          matrix.smallest, matrix.costs);
    // Without costs there is no largest or smallest one to tell.
    if (matrix.costs > 0) print<XM_OBCOEF_MINMAX>(matrix.largest_cost, matrix.smallest_cost);
}

void ProgramReport::sections(Integer asked, Integer used)
{
    if (asked != used && given_.aim() != Aim::quadratic) say<XM_PARP_REDUCED>(asked, used);
    // The words are padded to fifteen characters, so that the text after them stays in line.
    const char* const scaling = options_.scale == Xel_NoScale     ? "    Xel_NoScale"
                              : options_.scale == Xel_RowColScale ? "Xel_RowColScale"
                                                                  : " Xel_ExtraScale";
    // The sizes are rounded down, and pricing gives the remainder to the last section: 103 columns
    // in 10 sections are told as 10 each, but the last has 13. used must not be 0.
    say_all<XM_PART_PRICE_INFO>(scaling, used, given_.n / used, given_.m / used);
}

void ProgramReport::start(bool warm)
{
    if (warm) say_all<XM_WARM_START>();
    else say_all<XM_COLD_START>();
}

void ProgramReport::scales_found(const ScaleSummary& scales)
{
    // Both branches tell the smallest printed scale first. For columns that is the reciprocal of
    // the largest: stored scales from 0.5 to 4 are told as 0.25 and 2, which is why the indices
    // change places as well.
    const double share = 100.0 * scales.moderate / scales.all;
    // The scales of columns are told as those of x, which are the reciprocals.
    if (scales.columns)
        say_all<XM_SCALE_PHASE_SUMM>("Col", scales.largest_index, 1.0 / scales.largest, "Col", scales.smallest_index,
                                     1.0 / scales.smallest, "col", scales.moderate, share);
    else
        say_all<XM_SCALE_PHASE_SUMM>("Row", scales.smallest_index, scales.smallest, "Row", scales.largest_index,
                                     scales.largest, "row", scales.moderate, share);
}

void ProgramReport::scales_listed(Integer rows, const double row_scale[], Integer columns, const double column_scale[])
{
    if (!prints_all()) return;
    const auto list = [&](Integer count, const double scale[]) {
        for (Integer k = 0; k < count; ++k) {
            print<XM_SCALES>(k + 1, scale[k]);
            // Four scales to a line, and a line end after the last one: six scales break after the
            // fourth and the sixth, eight after the fourth and the eighth, without an empty line.
            if (k % 4 == 3 || k + 1 == count) print<XM_NEW_LINE>();
        }
    };
    print<XM_ROW_SCALES_HEAD>();
    list(rows, row_scale);
    print<XM_COL_SCALES_HEAD>();
    list(columns, column_scale);
}

void ProgramReport::crash_begins(CrashRows rows)
{
    if (rows == CrashRows::linear_inequalities) return say_all<XM_CRASH_LIN_INEQ>();
    // Padded to one width, like the words for scaling.
    say_all<XM_CRASH_OPTION>(options_.crash == Xel_NoCrash     ? "    Xel_NoCrash"
                             : options_.crash == Xel_CrashOnce ? "  Xel_CrashOnce"
                                                               : " Xel_CrashTwice");
}

void ProgramReport::crash_done(const CrashCounts& c)
{
    say_all<XM_CRASH_DETAILS>(c.slacks, c.columns[0], c.columns[1], c.columns[2], c.columns[3], c.columns[4],
                              c.padding);
}

void ProgramReport::equalities_satisfied(Integer iteration, Integer rows)
{
    // With a print function of the user, iterations are not printed here, so this line would stand
    // without its table.
    if (options_.print_fun == nullptr && prints_iterations()) print<XM_ITN_FEAS_EQ>(iteration, rows);
}

// ---- The iterations ----

void ProgramReport::iteration(const IterationNote& note)
{
    constexpr Integer most_lines = 50000, shown = 100000;
    // Has to come before the return for the print function, because messages such as that of a
    // singular Hessian quote this number in either case.
    iteration_ = note.iteration;
    // Superbasic variables give the long line its further columns even while the aim is not yet
    // quadratic.
    const bool quadratic = note.aim == Aim::quadratic || note.superbasics > 0;
    if (options_.print_fun != nullptr) return hand_over(note, quadratic);

    // The short form goes by the aim of the whole problem and so keeps its columns throughout a
    // run; the long form goes by the state of this iteration.
    const bool has_hessian = given_.aim() == Aim::quadratic;
    // A heading comes when one was asked for, or after 50000 lines without one. Either way the
    // count starts again.
    if (wants_heading_ || lines_ == most_lines) {
        wants_heading_ = false;
        lines_ = 0;
        if (!prints_long() && has_hessian) print<XM_SPQP_ITN_SHD_QP>();
        else if (!prints_long()) print<XM_SPQP_ITN_SHD_FPLP>();
        else if (quadratic) print<XM_SPQP_ITN_LHD_QP>();
        else print<XM_SPQP_ITN_LHD_FPLP>();
    }
    ++lines_;
    if (note.iteration == 0 && note.infeasible > 0) print<XM_ITN_INFEAS>(0);
    // Keeps the number within five digits, for the width of its column: iteration 123456 is shown
    // as 23456.
    const Integer iteration = note.iteration % shown;
    if (!prints_long() && has_hessian)
        print<XM_ITN_SPQP_QP_SHORT>(iteration, note.step, note.infeasible, note.value, note.gradient_norm);
    else if (!prints_long()) print<XM_ITN_SPQP_FPLP_SHORT>(iteration, note.step, note.infeasible, note.value);
    else if (quadratic)
        print<XM_ITN_SPQP_QP_LONG>(iteration, note.section, note.reduced_cost, note.entered, note.left_superbasics,
                                   note.left_basis, note.exchanged, note.step, note.pivot, note.infeasible, note.value,
                                   note.l, note.u, note.compressions, note.gradient_norm, note.superbasics,
                                   note.condition);
    else
        print<XM_ITN_SPQP_FPLP_LONG>(iteration, note.section, note.reduced_cost, note.entered, note.left_superbasics,
                                     note.left_basis, note.exchanged, note.step, note.pivot, note.infeasible,
                                     note.value, note.l, note.u, note.compressions);
    // For these two aims the message below is left out, even when the point has just become
    // feasible.
    const bool said_later = note.aim == Aim::feasible_equalities || note.aim == Aim::feasible_start;
    if (note.just_feasible && !said_later && (note.since > 0 || note.first_time))
        print<XM_ITN_FEAS_STRING>(note.iteration, note.aim == Aim::quadratic ? "QP solution."
                                                  : note.aim == Aim::linear  ? "LP solution."
                                                                             : "solution.");
}

void ProgramReport::hand_over(const IterationNote& note, bool quadratic)
{
    Xel_Search_Report report;
    e04paz(&report);
    // The user's function gets the same shortened number that the table would show.
    report.iter = note.iteration % 100000;
    report.sp_feasible = note.just_feasible;
    report.sp_qp = quadratic;
    report.pp = note.section;
    report.dj = note.reduced_cost;
    report.s_plus = note.entered;
    report.s_minus = note.left_superbasics;
    report.b_plus = note.left_basis;
    report.b_minus = note.exchanged;
    report.step = note.step;
    report.pivot = note.pivot;
    report.ninf = note.infeasible;
    report.f = note.value;
    report.lenl = note.l;
    report.lenu = note.u;
    report.ncp = note.compressions;
    // Otherwise these three fields stay as e04paz left them.
    if (quadratic) {
        report.norm_rg = note.gradient_norm;
        report.ns = note.superbasics;
        report.cond_hz = note.condition;
    }
    // The flags tell the user's function which kind of report this is. iter_report holds during
    // the call alone and is taken back right after it. The report is a local variable, so the
    // function must not keep its address.
    comm_->iter_report = TRUE;
    comm_->solution_report = FALSE;
    options_.print_fun(&report, comm_);
    comm_->iter_report = FALSE;
}

void ProgramReport::unbounded(Integer variable, bool increases)
{
    // iteration_ is the last iteration that was reported; the unbounded step belongs to the one
    // after it.
    say<XM_VAR_INDEF>(iteration_ + 1, variable, increases ? "increase" : "decrease");
}

void ProgramReport::nonbasics_reset(Integer number)
{
    if (options_.print_fun == nullptr && prints_iterations()) print<XM_BASICS_RECOMP>(iteration_, number);
}

void ProgramReport::apparent_optimum(Integer variable, double reduced_cost, double gradient_norm, double dual_norm)
{
    // A variable of 0 or less means that there is none to name, and just the norms are told.
    if (variable > 0) say_all<XM_BIGDJ>(reduced_cost, variable);
    say_all<XM_NORMS_RG_PI>(gradient_norm, dual_norm);
}

void ProgramReport::hessian_singular(Integer rank, double pivot, double smallest)
{
    say<XM_HESS_SING>(iteration_, rank, pivot, smallest);
}

void ProgramReport::hessian_indefinite(bool clearly, double square, double smallest)
{
    // The two cases differ in their first message; the numbers behind the decision follow in both.
    if (clearly) say<XM_REDHESS_INDEF_ITN>(iteration_);
    else say<XM_HESS_INDEF_ITN>(iteration_);
    say<XM_HESS_DIAGS>(square, smallest);
}

void ProgramReport::pivot_too_small(double pivot, Integer position)
{
    say_all<XM_MAXPIV_TOO_SMALL>(pivot);
    // The position is told with its sign reversed, so 3 appears as -3.
    say<XM_NLN_FAILED>(-position);
}

// ---- The basis ----

void ProgramReport::factorisation_begins(Integer number, Demand demand)
{
    say_all<XM_FACT_ITN>(number, static_cast<Integer>(demand), iteration_);
    // The details of the factors interrupt the table, so the next iteration repeats the heading. A
    // request that already stands is kept.
    wants_heading_ = wants_heading_ || prints_all();
}

void ProgramReport::basis_listed(const BasisContent& content, Integer rows)
{
    if (!prints_all()) return;
    // Multiplied as doubles, since the square of 50000 rows is already too large for 32 bits. For
    // 100 rows and 300 elements the density below is 3 percent.
    const double all = static_cast<double>(rows) * rows;
    print<XM_BFACT_STATS>(0, content.columns, content.slacks, content.elements, 100.0 * content.elements / all);
    print<XM_NEW_LINE>();
}

void ProgramReport::basis_factorised(const BasisFactors& factors)
{
    if (!prints_all()) return;
    const LuFactors& f = factors.factors();
    const LuStatistics& lu = factors.statistics();
    // How much the elements grew during elimination; 0 stands for a matrix without a nonzero
    // element, which would divide by zero.
    const double growth = lu.largest_element > 0.0 ? lu.largest_u / lu.largest_element : 0.0;
    // The fill-in, in percent of the basis's own elements: 200 elements with 150 in L and 100 in U
    // give 25. It is negative if the factors have fewer. The lower limit of 1 guards against an
    // empty basis.
    const double more = 100.0 * (f.l + f.u - factors.elements()) / std::max(factors.elements(), 1);
    print<XM_BFACT_DETAILS>(f.compressions, lu.merit_sum / f.m, f.l, f.u, more, f.m, lu.column_singletons,
                            lu.columns_then, lu.largest_multiplier, lu.largest_element, lu.largest_u, lu.smallest_pivot,
                            growth, f.m - lu.column_singletons - lu.row_singletons, lu.row_singletons,
                            lu.columns_dense);
    print<XM_NEW_LINE>();
}

void ProgramReport::choice_factorised(const BasisFactors& factors, Integer rows)
{
    if (!prints_all()) return;
    const LuFactors& f = factors.factors();
    const LuStatistics& lu = factors.statistics();
    // The same measure of fill-in as for a basis. The number of rows comes from the caller here,
    // not from the factors, and growth, multipliers and the smallest pivot are not told.
    const double more = 100.0 * (f.l + f.u - factors.elements()) / std::max(factors.elements(), 1);
    print<XM_BSFACT_DETAILS>(f.compressions, lu.merit_sum / rows, f.l, f.u, more, rows, lu.column_singletons,
                             lu.columns_then, lu.largest_element, rows - lu.column_singletons - lu.row_singletons,
                             lu.row_singletons, lu.columns_dense);
    print<XM_NEW_LINE>();
}

void ProgramReport::column_replaced(Integer variable, Integer row, Integer number)
{
    // The first five replacements are named one by one. If there are eight, the other three are
    // passed over here, and columns_replaced tells the total of eight; up to five, it stays
    // silent.
    if (number <= 5) say_all<XM_COL_REPL_SLACK>(variable, row);
}
void ProgramReport::columns_replaced(Integer number)
{
    if (number > 5) say_all<XM_COL_REPL_SLACK_ETC>(number);
}

void ProgramReport::factors_grow(Integer)
{
    // Counted for the caller at every print level, whether or not the message appears.
    ++comm_->nrestart;
    say_all<XM_REALLOC_BASIS_WKSP>();
}

void ProgramReport::row_check_failed(double residual, Integer row, double norm)
{
    say_line<XM_ROW_CHECK>(iteration_, residual, row, norm);
}

// ---- The solution ----

void ProgramReport::summary(const ProgramSummary& end)
{
    // No print level is tested here, so the caller has to decide whether a summary is wanted.
    print<XM_NAME_ITER_OBJ>(options_.prob_name, end.iterations, end.objective);
    if (end.infeasible > 0) print<XM_INFEAS_SUMM>(end.infeasible, end.infeasibility);
    if (given_.aim() == Aim::quadratic) print<XM_FEAS_SPQP_SUMM>(comm_->nfun, end.linear, end.quadratic);
    if (end.superbasics > 0) print<XM_SBASIC_SUMM>(end.superbasics, end.basic_quadratics);
    // The share of degenerate steps, in percent: 5 in 50 iterations give 10. The limit of 1 covers
    // a run that ended without iterating.
    print<XM_DEGEN_SUMM>(end.degenerate, 100.0 * end.degenerate / std::max(end.iterations, 1));
    if (end.scales) print<XM_X_PI_NORM_SCALED>(end.scaled.x, end.scaled.duals);
    print<XM_X_PI_NORM_UNSCALED>(end.unscaled.x, end.unscaled.duals);
    // Takes the four values apart once for both messages. The message is a template argument, so
    // each call passes a lambda that names its own.
    const auto violations = [](const NormsAndViolations& of, auto&& print_them) {
        print_them(of.bounds.variable, of.bounds.size, of.reduced_costs.variable, of.reduced_costs.size);
    };
    if (end.scales) violations(end.scaled, [&](auto... values) { print<XM_MAX_INFEAS_SCALED>(values...); });
    violations(end.unscaled, [&](auto... values) { print<XM_MAX_INFEAS_UNSCALED>(values...); });
}

void ProgramReport::print_outcome(const SolverResult& result)
{
    const Xel_PrintLevel level = options_.print_level;
    // These two levels ask for the iterations alone, without an outcome.
    if (!prints() || level == Xel_Iter || level == Xel_Iter_Long) return;
    print<XM_EXIT_ITER>(result.iterations);
    const bool has_objective = given_.aim() != Aim::feasible_point;
    // Without an objective, reaching the end means that a feasible point was found, and that is
    // what is said.
    if (result.ending == ProgramEnding::optimal && has_objective) print<XM_OPT_SOLN>(kind());
    else if (result.ending == ProgramEnding::optimal) print<XM_FEASIBLE>();
    // An infeasible end tells the remaining infeasibility in place of an objective. Other early
    // ends, such as the iteration limit, still tell the objective reached, if the problem has one.
    if (result.ending == ProgramEnding::infeasible) print<XM_FINAL_SUMINF>(result.infeasibility);
    else if (has_objective) print<XM_FINAL_OBJ>(kind(), result.objective);
}

}  // namespace xel::optim::sparse
