#include "optim/sparse_nlp/nonlinear_report.hpp"

#include <algorithm>
#include <utility>

#include "optim/sparse_qp/basis_factors.hpp"
#include "optim/sparse_qp/program_summary.hpp"

namespace xel::optim::sparse {

// ---- Before the iterations ----

void NonlinearReport::begin(Integer scaling) const
{
    const Integer n = p_.n, m = p_.m, asked = options_.part_price, used = pricing_sections(asked, n, m);
    if (used != asked) say_(" XXX Partial price reduced from %16ld to %16ld.", asked, used);
    if (scaling != options_.scale_opt)
        say_(" XXX Scale option reduced from %16ld to %16ld.", options_.scale_opt, scaling);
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
    double *value, *bounds;
    Integer *row, *start;
    RowKind* kind;
    const Integer n = p_.n, m = p_.m, elements = p_.ka[n];
    const std::ptrdiff_t all = std::ptrdiff_t{n} + m;
    const WorkArrays memory(array(value, elements), array(bounds, 2 * all), array(row, elements),
                            array(start, std::ptrdiff_t{n} + 1), array(kind, m));
    if (!memory) return;
    std::copy_n(p_.a, elements, value);
    for (Integer k = 0; k < elements; ++k) row[k] = p_.ha[k] - 1;
    std::copy_n(p_.ka, n + 1, start);
    std::copy_n(p_.bl, all, bounds);
    std::copy_n(p_.bu, all, bounds + all);
    Program program{};
    program.a = {m, n, value, row, start};
    program.lower = bounds;
    program.upper = bounds + all;
    program.infinity = p_.infinity;
    if (p_.iobj > 0) program.objective = n + p_.iobj - 1;
    find_row_kinds(program, kind);
    const MatrixStatistics told = describe_matrix(program, kind);

    detail_(
        "\n\n Matrix statistics\n -----------------\n"
        "               Total  Normal (lower or upper bound)  Free (no bounds)  Fixed (equal bounds)  Bounded "
        "(distinct "
        "bounds)");
    const auto line = [&](const char* what, Integer count, const BoundKinds& kinds) {
        detail_("%8.8s%12ld                   %12ld      %12ld          %12ld               %12ld", what, count,
                kinds.normal, kinds.free, kinds.fixed, kinds.bounded);
    };
    line(" Rows   ", m, told.rows);
    line(" Columns", n, told.columns);
    detail_(
        "\n No. of matrix elements%21ld\n"
        " Density                               %5.1f  (excluding fixed columns, free rows, and RHS)\n"
        " Biggest %35.4e\n Smallest%35.4e\n\n No. of objective coefficients%14ld",
        told.elements, 100.0 * told.elements / m / n, told.largest, told.smallest, told.costs);
    if (told.costs > 0)
        detail_(" Biggest %35.4e  (excluding fixed columns)\n Smallest%35.4e", told.largest_cost, told.smallest_cost);
}

void NonlinearReport::linear_rows_begin()
{
    if (options_.start != Xel_Warm) say_(" XXX Phase 1  : making the linear rows feasible.");
}

void NonlinearReport::linear_rows_end(bool feasible, double moved)
{
    is_starting_ = false;
    tells_scaling_ = true;
    if (!feasible) return say_(" XXX Infeasible linear constraints at end of Phase 1.");
    say_(" XXX Feasible linear rows.");
    if (p_.nonlinear_variables() > 0) say_(" XXX Norm(x-x0) minimized. Sum of infeasibilities = %8.2e.", moved);
}

// ---- Scales and the first basis ----

void NonlinearReport::scaling_begins()
{
    prints_scaling_ = std::exchange(tells_scaling_, false);
    if (prints_scaling_) detail_("\n\n Scaling\n -------\n                  Min elem    Max elem       Max col ratio");
}
void NonlinearReport::scaling_pass(Integer pass, double smallest, double largest, double column_ratio)
{
    if (prints_scaling_) detail_(" After pass%3ld%26.10e%25.10e%25.10e", pass, smallest, largest, column_ratio);
}
void NonlinearReport::scales_found(const ScaleSummary& told)
{
    if (!prints_scaling_) return;
    const char *const name = told.columns ? "Col" : "Row", *const lower_case = told.columns ? "col" : "row";
    detail_(
        "\n            Min scale                       Max scale\n"
        " %3.3s%7ld%10.1e            %3.3s%7ld%10.1e\n"
        " No. of %s scales between 0.5 and 2.0 = %7ld (or %5.1f per cent).",
        name, told.smallest_index, told.smallest, name, told.largest_index, told.largest, lower_case, told.moderate,
        100.0 * told.moderate / told.all);
}

void NonlinearReport::crash_begins(CrashRows rows)
{
    if (rows == CrashRows::linear_inequalities) return detail_("\n Crash on linear LG rows (inequalities):");
    static constexpr const char* names[] = {"Xel_NoCrash", "Xel_CrashOnce", "Xel_CrashTwice", "Xel_CrashThreeTimes"};
    detail_("\n\n Crash option : %-19.19s\n ------------", names[options_.crash - Xel_NoCrash]);
}
void NonlinearReport::crash_done(const CrashCounts& c)
{
    detail_(
        " Slacks   %6ld   Free cols%6ld   Preferred%6ld\n"
        " Unit     %6ld   Double   %6ld   Triangle %6ld   Pad      %6ld",
        c.slacks, c.columns[0], c.columns[1], c.columns[2], c.columns[3], c.columns[4], c.padding);
}
void NonlinearReport::wrong_number_of_basics(Integer given, Integer wanted)
{
    detail_("\n XXX WARNING - %7ld basics specified.\n Preferably should have been%7ld.", given, wanted);
}

// ---- The quadratic programs ----

// Each counts its iterations from 0; those of the whole run are shown.
void NonlinearReport::iteration(const IterationNote& note)
{
    condition_ = std::max(1.0, note.condition);
    if (note.iteration == 0) {
        iterations_before_ = iteration_;
        degenerate_before_ = degenerate_;
    }
    iteration_ = iterations_before_ + note.iteration;
    degenerate_ = degenerate_before_ + note.degenerate;
    if (options_.minor_print_level == Xel_NoPrint) return;
    wants_heading_ = true;
    if (is_narrow()) short_line(note);
    else long_line(note);
    if (note.infeasible > 0 || is_starting_ || std::exchange(told_feasible_, true)) return;
    say_(is_elastic_ ? " XXX Feasible QP non-elastics." : " XXX Feasible QP subproblem.");
}

void NonlinearReport::short_line(const IterationNote& note)
{
    if (std::exchange(wants_minor_heading_, false))
        minor_(is_elastic_ ? "\n   Itn     Step  Ninf     Sinf  Composite Obj  Norm rg"
                           : "\n   Itn     Step  Ninf     Sinf      Objective  Norm rg");
    const bool feasible = note.infeasible == 0;
    if (iteration_ == 0 && !feasible) minor_(" XXX Infeasible.");
    minor_("%6ld%9.1e%6ld%9.1e%15.6e%9.1e", iteration_ % 100000, note.step, note.infeasible,
           feasible ? 0.0 : note.value, feasible ? note.value : 0.0, note.gradient_norm);
}

// With superbasic variables and a reduced Hessian there is more to tell.
void NonlinearReport::long_line(const IterationNote& note)
{
    const Integer detail = note.aim == Aim::quadratic ? 2 : note.superbasics > 0 ? 1 : 0;
    static constexpr const char* more[] = {"", " Norm rg   nS", " Norm rg   nS Cond Hz"};
    if (std::exchange(wants_minor_heading_, false) || detail != last_detail_)
        minor_("\n   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp%s",
               more[detail]);
    last_detail_ = detail;
    const Text gradient = detail > 0 ? Text("%8.1e%5ld", note.gradient_norm, note.superbasics) : Text("");
    const Text condition = detail > 1 ? Text("%8.1e", condition_) : Text("");
    minor_("%6ld%3ld%9.1e%6ld%6ld%6ld%6ld%8.1e%9.1e%5ld%16.8e%6ld%6ld%4ld%s%s", iteration_ % 100000, note.section,
           note.reduced_cost, note.entered, note.left_superbasics, note.left_basis, note.exchanged, note.step,
           note.pivot, note.infeasible, note.value, note.l, note.u, note.compressions,
           static_cast<const char*>(gradient), static_cast<const char*>(condition));
}

void NonlinearReport::nonbasics_reset(Integer number)
{
    say_(" XXX %7ld nonbasics set on bound, basics recomputed.", number);
}
void NonlinearReport::factors_have_grown(double factor)
{
    if (!is_narrow()) say_(" XXX LU file has increased by a factor of%6.1f.", factor);
}
void NonlinearReport::hessian_singular(Integer rank, double pivot, double smallest)
{
    say_(" XXX Factorize detected a singular Hessian.\n     Rank = %6ld.  Diag, min diag = %14.2e%14.2e.", rank, pivot,
         smallest);
}
void NonlinearReport::hessian_indefinite(bool clearly, double square, double smallest)
{
    say_(clearly ? " XXX Indefinite reduced Hessian at itn %6ld.\n     Square of diag, min diag = %9.1e%9.1e."
                 : " XXX Hessian numerically indefinite at itn %6ld.\n     Square of diag, min diag = %9.1e%9.1e.",
         iteration_, square, smallest);
}
void NonlinearReport::does_not_descend(double slope) { say_(" XXX Small directional derivative = %9.1e.", slope); }
void NonlinearReport::pivot_too_small(double pivot, Integer)
{
    say_(" XXX Maximum pivot (= %11.1e) is too small.", pivot);
}
void NonlinearReport::no_pivot_for_slack() { say_(" XXX No maximum pivot. Problem abandoned."); }
void NonlinearReport::unbounded(Integer variable, bool increases)
{
    say_(" XXX Variable %6ld can %s indefinitely.", variable, increases ? "increase" : "decrease");
}

// ---- The basis ----

void NonlinearReport::factorisation_begins(Integer, Demand demand)
{
    detail_("\n Factorize%6ld   Demand%9ld   Iteration%6ld", ++factorisations_, static_cast<Integer>(demand),
            iteration_);
}
void NonlinearReport::basis_listed(const BasisContent& content, Integer) { basis_ = content; }

void NonlinearReport::factors_line(const BasisFactors& factors, Integer rows) const
{
    const LuFactors& f = factors.factors();
    const LuStatistics& told = factors.statistics();
    const double more = 100.0 * (f.l + f.u - factors.elements()) / std::max(factors.elements(), 1);
    detail_(" Compressns%5ld   Merit%10.2f   lenL%11ld   lenU%11ld   Increase%7.2f   m %6ld  Ut%6ld  d1%6ld",
            f.compressions, told.merit_sum / rows, f.l, f.u, more, rows, told.column_singletons, told.columns_then);
}

void NonlinearReport::basis_factorised(const BasisFactors& factors)
{
    const LuFactors& f = factors.factors();
    const LuStatistics& told = factors.statistics();
    factors_ = f.l + f.u;
    detail_(" Nonlinear%6ld   Linear%9ld   Slacks%9ld   Elems%10ld   Density%8.2f", basis_.nonlinear,
            basis_.columns - basis_.nonlinear, basis_.slacks, basis_.elements, 100.0 * basis_.elements / f.m / f.m);
    factors_line(factors, f.m);
    const double growth = told.largest_element > 0.0 ? told.largest_u / told.largest_element : 0.0;
    detail_(" Lmax%11.1e   Bmax%11.1e   Umax%11.1e   Umin%11.1e   Growth%9.1e   Lt%6ld  bp%6ld  d2%6ld",
            told.largest_multiplier, told.largest_element, told.largest_u, told.smallest_pivot, growth,
            told.row_singletons, f.m - told.column_singletons - told.row_singletons, told.columns_dense);
}
void NonlinearReport::choice_factorised(const BasisFactors& factors, Integer rows)
{
    const LuStatistics& told = factors.statistics();
    factors_line(factors, rows);
    detail_("                   BSmax%10.1e%57sLt%6ld  bp%6ld  d2%6ld", told.largest_element, "", told.row_singletons,
            rows - told.column_singletons - told.row_singletons, told.columns_dense);
}
void NonlinearReport::column_replaced(Integer variable, Integer row, Integer number)
{
    if (number <= 5) detail_(" Column%7ld  replaced by slack%7ld", variable, row);
}
void NonlinearReport::columns_replaced(Integer number)
{
    if (number > 5) detail_(" and so on.  Total slacks inserted =%6ld.", number);
}
void NonlinearReport::basis_chosen(Integer swaps)
{
    swaps_ = swaps;
    if (swaps > 0) say_(" XXX BS Factorize. No. of (B S) changes = %6ld.", swaps);
}
void NonlinearReport::factor_tolerance_falls(double from, double to)
{
    print_(" XXX LU Factor Tolerance reduced from %10.2e to %10.2e.", from, to);
}
void NonlinearReport::update_tolerance_falls(double from, double to)
{
    say_(" XXX LU Update Tolerance reduced from %10.2e to %10.2e.", from, to);
}
void NonlinearReport::factors_grow()
{
    ++comm_->nrestart;
    say_("\n XXX Basis factors too large for workspace.\n     Reallocating and restarting....");
}
void NonlinearReport::row_check_failed(double residual, Integer row, double norm)
{
    say_("\n XXX Row check at itn %6ld.   Max residual =%9.2e  on row%7ld.\n     Norm x = %9.2e.", iteration_, residual,
         row, norm);
}

// ---- The major iterations ----

void NonlinearReport::rule() const
{
    char dashes[117];
    const Integer length = is_narrow() ? 76 : 116;
    std::fill_n(dashes, length, '-');
    dashes[length] = '\0';
    minor_(" %s", static_cast<const char*>(dashes));
}

void NonlinearReport::major_begins(Integer major)
{
    wants_minor_heading_ = true;
    told_feasible_ = p_.ncnln == 0;
    minor_("");
    rule();
    minor_(" Start of major itn%6ld.", major);
}

void NonlinearReport::major(const MajorNote& note)
{
    if (!prints_iterations() || note.major == last_major_) return;
    last_major_ = note.major;
    is_elastic_ = note.elastic;
    const bool constrained = p_.ncnln > 0, smooth = p_.nonln > 0;
    const bool heading = wants_heading_ || options_.print_level == Xel_Soln_Iter_Full || note.major % 50000 == 0;
    wants_heading_ = false;
    const char flags[] = {' ',
                          note.was_reset ? 'R' : ' ',
                          note.was_violating ? 'd'
                          : note.was_limited ? 'l'
                                             : ' ',
                          note.central ? 'c' : ' ',
                          ' ',
                          note.elastic ? 'i' : ' ',
                          '\0'};
    const char state[] = {note.feasible ? 'T' : 'F', note.optimal ? 'T' : 'F', '\0'};
    if (is_narrow()) {
        if (note.major == 0) say_(" ");
        if (heading)
            say_(constrained ? "\n  Maj   Mnr     Step  Merit Function  Feasibl  Optimal  Cond Hz PD"
                 : smooth    ? "\n  Maj   Mnr     Step       Objective  Optimal  Cond Hz PD"
                             : "\n  Maj   Mnr     Step       Objective  Optimal PD");
        if (constrained)
            say_("%5ld %5ld %8.1e %15.6e %8.1e %8.1e %8.1e %2.2s   %6.6s", note.major, note.minors, note.step,
                 note.merit, note.violation, note.optimality, condition_, state, flags);
        else if (smooth)
            say_("%5ld %5ld %8.1e %15.6e %8.1e %8.1e %2.2s   %6.6s", note.major, note.minors, note.step, note.merit,
                 note.optimality, condition_, state, flags);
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
        say_("%6ld %6ld %8.1e %6ld %6ld %16.8e %8.1e %8.1e %5ld %8.1e %7ld %4ld %8.1e %2.2s   %6.6s", note.major,
             note.minors, note.step, objectives, constraints, note.merit, note.violation, note.optimality,
             note.superbasics, note.penalty, factors_, swaps_, condition_, state, flags);
    else if (smooth)
        say_("%6ld %6ld %8.1e %6ld %16.8e %8.1e %5ld %7ld %8.1e %2.2s   %6.6s", note.major, note.minors, note.step,
             objectives, note.merit, note.optimality, note.superbasics, factors_, condition_, state, flags);
    else
        say_("%6ld %6ld %8.1e %6ld %16.8e %8.1e %5ld %7ld %2.2s   %6.6s", note.major, note.minors, note.step,
             objectives, note.merit, note.optimality, note.superbasics, factors_, state, flags);
    swaps_ = 0;
}

void NonlinearReport::central_differences(bool small_step)
{
    say_(" XXX Central differences invoked. %s", small_step ? "Small step length." : "Small reduced gradient.");
}
void NonlinearReport::elastic_weight_rises(double weight) { say_(" XXX Elastic weight increased to %11.3e.", weight); }
void NonlinearReport::elastic_begins(bool infeasible, double weight)
{
    is_elastic_ = true;
    say_(" XXX %s\n     Elastic mode started with weight = %8.1e.",
         infeasible ? "Infeasible subproblem." : "Large multipliers.", weight);
}
void NonlinearReport::hessian_reset() { say_(" XXX Hessian reset."); }
void NonlinearReport::search_restarts() { say_(" XXX Restart linesearch."); }
void NonlinearReport::begins_again()
{
    last_major_ = -1;
    say_(" XXX Infeasible. Starting again with shorter steps.");
}
void NonlinearReport::feasibility_begins() { say_(" XXX Making the nonlinear rows feasible."); }
void NonlinearReport::pass_ended(bool only_feasible, Integer majors, Integer iterations)
{
    rule();
    say_(
        "\n Exit from %3.3sproblem after %5ld major iterations,\n"
        "                            %5ld minor iterations.",
        only_feasible ? "FP " : "NP ", majors, iterations);
}

}  // namespace xel::optim::sparse
