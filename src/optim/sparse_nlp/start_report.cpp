// The printout up to the first major iteration: the matrix, its scales, the first basis and the way to the linear rows.
#include <utility>

#include "optim/sparse_nlp/nonlinear_report.hpp"
#include "optim/sparse_nlp/program_copy.hpp"
#include "optim/sparse_qp/program_summary.hpp"

namespace xel::optim::sparse {

// ---- Before the iterations ----

void NonlinearReport::begin(Integer scaling, Integer integers, Integer reals)
{
    // Kept for later; nothing in this method prints them.
    integers_ = integers;
    reals_ = reals;
    const Integer n = p_.n, m = p_.m, asked = options_.part_price, used = pricing_sections(asked, n, m);
    // These messages only report: the options themselves stay as the caller set them, and the
    // values in use are passed in or worked out again.
    if (options_.max_sb > n) print_("\n XXX Superbasics limit reduced from%14ld to %14ld.", options_.max_sb, n);
    if (used != asked) say_(" XXX Partial price reduced from %16ld to %16ld.", asked, used);
    if (scaling != options_.scale_opt)
        say_(" XXX Scale option reduced from %16ld to %16ld.", options_.scale_opt, scaling);
    // The section sizes are whole-number quotients: 100 variables in 8 sections print as 12, and
    // the 4 left over don't show. used must be at least 1 here.
    detail_(
        "\n Scale option%3ld,      Partial price%8ld\n"
        " Partial price section size ( A)%12ld\n"
        " Partial price section size (-I)%12ld",
        scaling, used, n / used, m / used);
    statistics();
}

void NonlinearReport::statistics() const
{
    if (options_.print_level != Xel_Soln_Iter_Full) return;
    // The statistics are taken from a copy of the program. If it can't be made, the section is
    // left out without a message and the run goes on.
    const ProgramCopy copy(p_, p_.infinity);
    if (!copy) return;
    const MatrixStatistics matrix = describe_matrix(copy.program, copy.kind);

    detail_(
        "\n\n Matrix statistics\n -----------------\n"
        "               Total  Normal (lower or upper bound)  Free (no bounds)  Fixed (equal bounds)  Bounded "
        "(distinct bounds)");
    // Rows and columns share one layout; the labels are padded to 8 characters to keep the numbers
    // in line.
    const auto line = [&](const char* what, Integer count, const BoundKinds& kinds) {
        detail_("%8.8s%12ld                   %12ld      %12ld          %12ld               %12ld", what, count,
                kinds.normal, kinds.free, kinds.fixed, kinds.bounded);
    };
    line(" Rows   ", p_.m, matrix.rows);
    line(" Columns", p_.n, matrix.columns);
    // The density is a percentage: 50 elements in 10 rows and 20 columns give 25.0. Starting from
    // 100.0 and dividing twice keeps m times n from being formed as an integer, which could
    // overflow.
    detail_(
        "\n No. of matrix elements%21ld\n"
        " Density                               %5.1f  (excluding fixed columns, free rows, and RHS)\n"
        " Biggest %35.4e\n Smallest%35.4e\n\n No. of objective coefficients%14ld",
        matrix.elements, 100.0 * matrix.elements / p_.m / p_.n, matrix.largest, matrix.smallest, matrix.costs);
    if (matrix.costs > 0)
        detail_(" Biggest %35.4e  (excluding fixed columns)\n Smallest%35.4e", matrix.largest_cost,
                matrix.smallest_cost);
}

// ---- The linear rows ----

void NonlinearReport::phase_begins(StartPhase phase, bool after_equalities)
{
    // Where the equalities are tried on their own first, the phase is told as 1A and 1B; otherwise
    // it is a single Phase 1.
    if (phase == StartPhase::equalities) say_(" XXX Phase 1A : making the linear equality rows feasible.");
    else if (after_equalities) say_(" XXX Phase 1B : making all linear rows feasible.");
    else say_(" XXX Phase 1  : making the linear rows feasible.");
}

void NonlinearReport::phase_ended(StartPhase phase, ProgramEnding ending)
{
    // Lets the next scaling print its details; scaling_begins takes the flag back.
    tells_scaling_ = true;
    const char* const rows = phase == StartPhase::equalities ? "linear equality rows." : "linear rows.";
    // Failure is told here for the equalities alone; for all linear rows, bounds_stretch has the
    // message. Reaching the iteration limit adds a line of its own in either phase, so equalities
    // that end that way get two.
    if (ending == ProgramEnding::optimal) say_(" XXX Feasible %s", rows);
    else if (phase == StartPhase::equalities) say_(" XXX Infeasible %s", rows);
    if (ending == ProgramEnding::iteration_limit) say_(" XXX Infeasible linear constraints at end of Phase 1.");
}

void NonlinearReport::bounds_stretch(StartPhase phase)
{
    // Remembered beyond this call, as the bounds count as stretched from here on.
    is_stretched_ = true;
    // A phase other than linear_rows is told as the norm problem, so a new phase would need its
    // own text here.
    say_(" XXX Infeasible %s", phase == StartPhase::linear_rows ? "linear rows." : "norm(x-x0) problem.  ");
    say_(" XXX Elastic Phase 1 : making non-elastic variables feasible.");
}

// ---- Scales and the first basis ----

void NonlinearReport::scaling_begins()
{
    // Reads the flag and clears it in one step, so one ended phase lets one scaling print, and
    // further ones stay silent until another phase ends. The answer is kept in prints_scaling_ for
    // scales_found and fixed_values_measured, which must come after this call.
    prints_scaling_ = std::exchange(tells_scaling_, false);
    if (prints_scaling_) detail_("\n\n Scaling\n -------\n                  Min elem    Max elem       Max col ratio");
}
void NonlinearReport::scales_found(const ScaleSummary& scales)
{
    // Called for rows or for columns, with scales.columns choosing the labels. The last figure is
    // a share of all scales of that kind: 30 moderate ones out of 40 print as 75.0 per cent.
    if (!prints_scaling_) return;
    const char *const name = scales.columns ? "Col" : "Row", *const lower_case = scales.columns ? "col" : "row";
    detail_(
        "\n            Min scale                       Max scale\n"
        " %3.3s%7ld%10.1e            %3.3s%7ld%10.1e\n"
        " No. of %s scales between 0.5 and 2.0 = %7ld (or %5.1f per cent).",
        name, scales.smallest_index, scales.smallest, name, scales.largest_index, scales.largest, lower_case,
        scales.moderate, 100.0 * scales.moderate / scales.all);
}

void NonlinearReport::fixed_values_measured(double before, double after)
{
    // Follows the choice made in scaling_begins, so that these norms don't appear without their
    // heading.
    if (!prints_scaling_) return;
    detail_(
        "\n Norm of fixed columns and slacks%20.1e\n"
        " (before and after row scaling)  %20.1e",
        before, after);
}

void NonlinearReport::crash_begins(CrashRows rows)
{
    const auto tell_option = [&](const char* name) { detail_("\n\n Crash option : %-19.19s\n ------------", name); };
    // The first three cases print the title of the option. The later ones are further passes of
    // the crash that began with the linear equalities, so they add just their own line under that
    // title.
    switch (rows) {
        case CrashRows::slacks_only:
            return tell_option("Xel_NoCrash");
        case CrashRows::linear:
            return tell_option("Xel_CrashTwice");
        case CrashRows::linear_equalities:
            tell_option("Xel_CrashThreeTimes");
            // m counts all rows, so this holds where there are linear ones. With 5 rows, all
            // nonlinear, the title stands without this line.
            if (p_.m > p_.ncnln) detail_("\n Crash on linear E  rows ( equalities ):");
            return;
        case CrashRows::linear_inequalities:
            return detail_("\n Crash on linear LG rows (inequalities):");
        case CrashRows::nonlinear:
        case CrashRows::all:  // for the rest of these
            return detail_("\n Crash on nonlinear rows:");
    }
}
void NonlinearReport::crash_done(const CrashCounts& c)
{
    // The labels fix the meaning of the counts in columns: 0 is free, 1 preferred, 2 unit, 3
    // double and 4 triangle. Reordering the array would put numbers under the wrong labels.
    detail_(
        " Slacks   %6ld   Free cols%6ld   Preferred%6ld\n"
        " Unit     %6ld   Double   %6ld   Triangle %6ld   Pad      %6ld",
        c.slacks, c.columns[0], c.columns[1], c.columns[2], c.columns[3], c.columns[4], c.padding);
}

}  // namespace xel::optim::sparse
