/*
 * Writes what a run tells of its major iterations: a table row for a major, and notices when a
 * subproblem turns elastic or feasible, when the objective is dropped and when a pass ends. Table
 * rows go to say_ and the frame around the minor iterations goes to minor_, so the two print
 * levels act apart. Some state outlives a call: major_begins asks for a new minor heading, major
 * remembers the last row it printed, and feasibility_begins clears that memory.
 */
#include "optim/sparse_nlp/nonlinear_report.hpp"

#include <algorithm>

namespace xel::optim::sparse {

// ---- The major iterations ----

void NonlinearReport::rule() const
{
    // Room for the wide rule of 116 dashes and its terminator; a longer rule needs a larger array.
    char dashes[117];
    const Integer length = is_narrow() ? 76 : 116;
    std::fill_n(dashes, length, '-');
    dashes[length] = '\0';
    minor_(" %s", static_cast<const char*>(dashes));
}

void NonlinearReport::major_begins(Integer major)
{
    wants_minor_heading_ = true;
    is_stretched_ = false;
    minor_("");
    rule();
    minor_(" Start of major itn%6ld.", major);
}

void NonlinearReport::major(const MajorNote& note)
{
    // A major that is reported twice in a row gets one row. Returning here also leaves
    // wants_heading_ and swaps_ as they are for the next row that is printed.
    if (!prints_iterations() || note.major == last_major_) return;
    last_major_ = note.major;
    const bool constrained = p_.ncnln > 0, smooth = p_.nonln > 0;
    // At the full level each row has its own heading. Otherwise the first row has one, and so has
    // a major divisible by 50000, which includes major 0.
    const bool heading = wants_heading_ || options_.print_level == Xel_Soln_Iter_Full || note.major % 50000 == 0;
    wants_heading_ = false;
    const MajorFlags& f = note.flags;
    // Unset flags are blanks, so each flag keeps its position among the six characters that %6.6s
    // prints.
    const char flags[] = {f.learnt, f.hessian, f.limit, f.differences, f.subproblem, f.feasibility, '\0'};
    // With too many superbasic variables for a factor there is no estimate.
    const Text estimate = note.condition > 0.0 ? Text("%8.1e", note.condition) : Text("%8s", "");
    // The format takes a plain pointer; estimate owns the characters and has to live until the row
    // is printed.
    const char* const condition = estimate;
    const char state[] = {note.feasible ? 'T' : 'F', note.optimal ? 'T' : 'F', '\0'};
    if (is_narrow()) {
        if (note.major == 0) say_(" ");
        if (heading)
            say_(constrained ? "\n  Maj   Mnr     Step  Merit Function  Feasibl  Optimal  Cond Hz PD"
                 : smooth    ? "\n  Maj   Mnr     Step       Objective  Optimal  Cond Hz PD"
                             : "\n  Maj   Mnr     Step       Objective  Optimal PD");
        if (constrained)
            say_("%5ld %5ld %8.1e %15.6e %8.1e %8.1e %s %2.2s   %6.6s", note.major, note.minors, note.step, note.merit,
                 note.violation, note.optimality, condition, state, flags);
        else if (smooth)
            say_("%5ld %5ld %8.1e %15.6e %8.1e %s %2.2s   %6.6s", note.major, note.minors, note.step, note.merit,
                 note.optimality, condition, state, flags);
        else
            say_("%5ld %5ld %8.1e %15.6e %8.1e %2.2s   %6.6s", note.major, note.minors, note.step, note.merit,
                 note.optimality, state, flags);
        return;
    }
    const Integer objectives = functions_.objective_calls.with_derivatives,
                  constraints = functions_.constraint_calls.with_derivatives;
    if (heading)
        say_(constrained ? "\n Major  Minor    Step    nObj   nCon       Merit       Feasibl  Optimal    nS  Penalty   "
                           "   LU  Swp  Cond Hz PD "
             : smooth    ? "\n Major  Minor    Step    nObj      Objective    Optimal    nS      LU  Cond Hz PD "
                         : "\n Major  Minor    Step    nObj      Objective    Optimal    nS      LU PD ");
    if (constrained)
        say_("%6ld %6ld %8.1e %6ld %6ld %16.8e %8.1e %8.1e %5ld %8.1e %7ld %4ld %s %2.2s   %6.6s", note.major,
             note.minors, note.step, objectives, constraints, note.merit, note.violation, note.optimality,
             note.superbasics, note.penalty, factors_, swaps_, condition, state, flags);
    else if (smooth)
        say_("%6ld %6ld %8.1e %6ld %16.8e %8.1e %5ld %7ld %s %2.2s   %6.6s", note.major, note.minors, note.step,
             objectives, note.merit, note.optimality, note.superbasics, factors_, condition, state, flags);
    else
        say_("%6ld %6ld %8.1e %6ld %16.8e %8.1e %5ld %7ld %2.2s   %6.6s", note.major, note.minors, note.step,
             objectives, note.merit, note.optimality, note.superbasics, factors_, state, flags);
    // Swaps are counted anew after a wide row. Narrow rows have no column for them and return
    // before this.
    swaps_ = 0;
}

void NonlinearReport::elastic_begins(bool infeasible, double weight)
{
    is_elastic_ = true;
    // An infeasible subproblem is still told where only the minor level is on; large multipliers
    // are told only together with the iterations.
    const LinePrinter& print = infeasible && !prints_iterations() ? minor_ : say_;
    print(" XXX %s\n     Elastic mode started with weight = %8.1e.",
          infeasible ? "Infeasible subproblem." : "Large multipliers.", weight);
}
void NonlinearReport::subproblem_feasible(bool elastic)
{
    is_elastic_ = elastic;
    // Needs both levels, since say_ is silent unless iterations are printed.
    if (options_.minor_print_level != Xel_NoPrint)
        say_(elastic ? " XXX Feasible QP non-elastics." : " XXX Feasible QP subproblem.");
}
void NonlinearReport::feasibility_begins()
{
    // No major has this number, so a count that begins at 0 again isn't taken for a repeated row.
    last_major_ = -1;
    say_(" XXX Making the nonlinear rows feasible.");
}
void NonlinearReport::pass_ended(bool only_feasible, Integer majors, Integer iterations)
{
    // The rule belongs to the minor output and the exit lines to the iterations, so either may
    // appear without the other.
    rule();
    say_(
        "\n Exit from %3.3sproblem after %5ld major iterations,\n"
        "                            %5ld minor iterations.",
        only_feasible ? "FP " : "NP ", majors, iterations);
}

}  // namespace xel::optim::sparse
