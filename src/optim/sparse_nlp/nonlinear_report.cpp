#include "optim/sparse_nlp/nonlinear_report.hpp"

#include <algorithm>
#include <cmath>

#include "optim/sparse_qp/basis_factors.hpp"
#include "optim/sparse_qp/program_summary.hpp"

namespace xel::optim::sparse {

// ---- Before the iterations ----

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

// ---- The quadratic programs ----

// Each counts its iterations from 0; those of the whole run are shown.
void NonlinearReport::iteration(const IterationNote& note)
{
    condition_ = std::max(1.0, note.condition);
    if (note.iteration == 0) iterations_before_ = iteration_;
    iteration_ = iterations_before_ + note.iteration;
    const Integer shown = iteration_ % 100000;
    if (is_narrow()) {
        if (wants_minor_heading_) minor_("\n   Itn     Step  Ninf     Sinf      Objective  Norm rg");
        const bool feasible = note.infeasible == 0;
        minor_("%6ld%9.1e%6ld%9.1e%15.6e%9.1e", shown, note.step, note.infeasible, feasible ? 0.0 : note.value,
               feasible ? note.value : 0.0, note.gradient_norm);
    } else {
        if (wants_minor_heading_)
            minor_(
                "\n   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp "
                "Norm "
                "rg   nS Cond Hz");
        minor_("%6ld%3ld%9.1e%6ld%6ld%6ld%6ld%8.1e%9.1e%5ld%16.8e%6ld%6ld%4ld%8.1e%5ld%8.1e", shown, note.section,
               note.reduced_cost, note.entered, note.left_superbasics, note.left_basis, note.exchanged, note.step,
               note.pivot, note.infeasible, note.value, note.l, note.u, note.compressions, note.gradient_norm,
               note.superbasics, condition_);
    }
    wants_minor_heading_ = false;
    wants_heading_ = wants_heading_ || options_.minor_print_level != Xel_NoPrint;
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

// ---- The basis ----

void NonlinearReport::factorisation_begins(Integer, Demand demand)
{
    detail_("\n Factorize%6ld   Demand%9ld   Iteration%6ld", ++factorisations_, static_cast<Integer>(demand),
            iteration_);
}
void NonlinearReport::basis_listed(const BasisContent& content, Integer rows)
{
    const double all = static_cast<double>(rows) * rows;
    detail_(" Columns  %6ld   Slacks%9ld   Elems%10ld   Density%8.2f", content.columns, content.slacks,
            content.elements, 100.0 * content.elements / all);
}
void NonlinearReport::basis_factorised(const BasisFactors& factors)
{
    const LuFactors& f = factors.factors();
    const LuStatistics& told = factors.statistics();
    factors_ = f.l + f.u;
    const double growth = told.largest_element > 0.0 ? told.largest_u / told.largest_element : 0.0;
    const double more = 100.0 * (factors_ - factors.elements()) / std::max(factors.elements(), 1);
    detail_(
        " Compressns%5ld   Merit%10.2f   lenL%11ld   lenU%11ld   Increase%7.2f   m %6ld  Ut%6ld  d1%6ld\n"
        " Lmax%11.1e   Bmax%11.1e   Umax%11.1e   Umin%11.1e   Growth%9.1e   Lt%6ld  bp%6ld  d2%6ld",
        f.compressions, told.merit_sum / f.m, f.l, f.u, more, f.m, told.column_singletons, told.columns_then,
        told.largest_multiplier, told.largest_element, told.largest_u, told.smallest_pivot, growth, told.row_singletons,
        f.m - told.column_singletons - told.row_singletons, told.columns_dense);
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
    minor_("");
    rule();
    minor_(" Start of major itn%6ld.", major);
}

void NonlinearReport::major(const MajorNote& note)
{
    if (!prints_iterations() || note.major == last_major_) return;
    last_major_ = note.major;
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

// ---- The solution ----

void NonlinearReport::summary(const NonlinearResult& result, const NonlinearSolution& arrays) const
{
    detail_("\n\n No. of iterations%20ld   Objective value%22.10e", result.iterations, result.objective);
    if (result.infeasible > 0) {
        detail_(" No. of infeasibilities%15ld   Sum of infeas%24.10e", result.infeasible, result.infeasibility);
        if (result.linear_feasible && result.elastic_weight > 0.0)
            detail_(" Elastic weight            %11.1e   Scaled Merit %24.10e", result.elastic_weight,
                    result.infeasibility + result.objective / result.elastic_weight);
    }
    const FunctionCounts &f = functions_.objective_calls, &c = functions_.constraint_calls;
    const bool claims_all = options_.obj_deriv && options_.con_deriv;
    if (p_.nonlinear_variables() > 0) {
        detail_(
            " No. of major iterations%14ld   Linear objective%21.10e\n"
            " Penalty parameter%20.3e   Nonlinear objective%18.10e",
            result.majors, result.linear_objective, result.penalty, result.objective - result.linear_objective);
        detail_(" No. of calls to objfun%15ld   No. of calls to confun%15ld", f.all, c.all);
    }
    if (!claims_all || (p_.nonlinear_variables() > 0 && !options_.deriv_linesearch))
        detail_(" Calls with modes 1,2 (known g)%7ld   Calls with modes 1,2 (known g)%7ld", f.with_derivatives,
                c.with_derivatives);
    if (!claims_all)
        detail_(
            " Calls for forward differencing%7ld   Calls for forward differencing%7ld\n"
            " Calls for central differencing%7ld   Calls for central differencing%7ld",
            f.forward, c.forward, f.central, c.central);
    if (result.superbasics == 0) return;
    const auto basic = std::count(arrays.state, arrays.state + p_.nonlinear_variables(), 3);
    detail_(" No. of superbasics%19ld   No. of basic nonlinears%14ld", result.superbasics, static_cast<long>(basic));
}

struct NonlinearReport::Entry {
    Integer number, index;  // of all variables and rows, and beside the line
    bool is_column;
    const char *name, *flag, *state;
    double x, other, lower, upper, multiplier, residual;  // other: the objective's gradient, or the slack of a row
};

Text NonlinearReport::name(Integer j) const
{
    const Integer i = j - p_.n;
    if (options_.crnames != nullptr) return Text("%.8s", static_cast<const char*>(options_.crnames[j]));
    if (i < 0) return Text("X%-7ld", j + 1);
    if (i + 1 == p_.iobj) return Text("%s", p_.has_dummy_row ? "DummyRow" : "Free Row");
    return i < p_.ncnln ? Text("N%-7ld", i + 1) : Text("L%-7ld", i + 1 - p_.ncnln);
}

void NonlinearReport::solution(const NonlinearResult& result, const NonlinearSolution& arrays)
{
    summary(result, arrays);
    const Xel_PrintLevel level = options_.print_level;
    if (level == Xel_NoPrint || level == Xel_Iter) return;
    const bool feasible = result.infeasible == 0;
    if (!is_narrow() && !feasible) print_("%41sInfeasibilities%7ld%16.4e", "", result.infeasible, result.infeasibility);
    double size = 0.0;
    for (Integer i = 0; i < p_.m; ++i) size += std::fabs(arrays.multipliers[p_.n + i]);
    const double dual_tolerance = options_.major_opt_tol * std::max(1.0, size / std::sqrt(1.0 * p_.m));
    const double sign = feasible && options_.direction == Xel_Maximize ? -1.0 : 1.0, infinity = p_.infinity;

    for (Integer j = 0; j < p_.n + p_.m; ++j) {
        Entry e{};
        e.is_column = j < p_.n;
        const Integer i = j - p_.n;
        if ((j == 0 || i == 0) && is_narrow())
            print_("\n %8.8s State     Value        Lower Bound   Upper Bound    Lagr Mult   Residual\n",
                   e.is_column ? "Variable" : "Constrnt");
        else if (j == 0)
            print_(
                "\n Section 1 - Columns\n\n  Number  .Column. State  ...Activity...  .Obj Gradient.  ..Lower Limit.  "
                "..Upper Limit.  Reduced Gradnt    m+j\n");
        else if (i == 0)
            print_(
                "\n Section 2 - Rows\n\n  Number  ...Row.. State  ...Activity...  Slack Activity  ..Lower Limit.  "
                "..Upper Limit.  .Dual Activity    ..i\n");
        const bool is_nonlinear = !e.is_column && i < p_.ncnln;
        if (is_nonlinear && !result.linear_feasible) continue;
        e.number = j + 1;
        e.index = e.is_column ? p_.m + j + 1 : i + 1;
        const Text its_name = name(j);
        e.name = its_name;
        e.x = arrays.x[j];
        e.lower = p_.bl[j];
        e.upper = p_.bu[j];
        e.multiplier = arrays.multipliers[j];
        const double from_lower = e.x - e.lower, from_upper = e.x - e.upper;
        if (e.is_column) {
            const bool to_lower = std::fabs(from_upper) > std::fabs(from_lower) && e.lower > -infinity;
            e.residual = to_lower || !(e.upper < infinity) ? from_lower : e.upper - e.x;
            e.other = arrays.gradient[j];
        } else {
            const double nearest = std::fabs(from_upper) < std::fabs(from_lower) ? from_upper : from_lower;
            e.residual = e.other = std::fabs(nearest) >= 0.1 * infinity ? e.x : nearest;
        }

        static constexpr const char* states[] = {" LL", " UL", "SBS", " BS", " EQ", " FR"};
        const double tolerance = is_nonlinear ? options_.major_feas_tol : options_.minor_feas_tol;
        double gain = -sign * e.multiplier;
        Integer is = arrays.state[j];
        e.flag = " ";
        if (is < 2) {
            if (is == 1) gain = -gain;
            if (e.lower == e.upper) is = 4;
            else if (from_lower > tolerance && -from_upper > tolerance) is = 5;
            if (is >= 4) gain = std::fabs(gain);
            if (std::fabs(gain) <= dual_tolerance) e.flag = "A";
            else if (is != 4 && gain > dual_tolerance) e.flag = "N";
        } else {
            if (std::fabs(from_lower) <= tolerance || std::fabs(from_upper) <= tolerance) e.flag = "D";
            if (is == 2 && std::fabs(gain) > dual_tolerance) e.flag = "N";
            if (-from_lower > tolerance || from_upper > tolerance) e.flag = "I";
        }
        e.state = states[is];
        entry(e);
    }
}

void NonlinearReport::entry(const Entry& e) const
{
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
