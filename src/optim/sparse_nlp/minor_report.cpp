// The printout of minor iterations: their log, what they meet, and the factorisations of the basis.
#include <algorithm>
#include <cstdint>
#include <utility>

#include "optim/sparse_nlp/nonlinear_report.hpp"
#include "optim/sparse_qp/basis_factors.hpp"

namespace xel::optim::sparse {

// ---- The iterations ----

// Each subproblem counts its iterations from 0; those of the whole run are shown.
void NonlinearReport::iteration(const IterationNote& note)
{
    // A condition number is at least 1, so a smaller value in the note is shown as 1.
    condition_ = std::max(1.0, note.condition);
    // The bases must be taken before the totals below are overwritten: after 40 iterations, the
    // notes 0, 1, 2 of the next subproblem become 40, 41, 42.
    if (note.iteration == 0) {
        wants_minor_heading_ = true;
        iterations_before_ = iteration_;
        degenerate_before_ = degenerate_;
    }
    iteration_ = iterations_before_ + note.iteration;
    degenerate_ = degenerate_before_ + note.degenerate;
    if (note.since == 0 && note.infeasible > 0)
        say_(note.aim == Aim::quadratic ? " XXX No. of infeasible non-elastic variables = %6ld."
                                        : " XXX No. of Infeasible non-elastic variables = %6ld.",
             note.infeasible);
    // Leaves only after the totals are updated, as other messages, such as that of an indefinite
    // Hessian, show them even without a log.
    if (options_.minor_print_level == Xel_NoPrint) return;
    wants_heading_ = true;
    if (is_narrow()) short_line(note);
    else long_line(note);
    if (note.just_feasible && note.first_time && is_stretched_)
        say_(" XXX Elastic Phase 2 : minimizing elastic variables.");
}

void NonlinearReport::short_line(const IterationNote& note)
{
    if (std::exchange(wants_minor_heading_, false))
        minor_(is_elastic_ ? "\n   Itn     Step  Ninf     Sinf  Composite Obj  Norm rg"
                           : "\n   Itn     Step  Ninf     Sinf      Objective  Norm rg");
    // Stretched variables count as missed, but don't make the point infeasible: with none
    // infeasible and 3 stretched, Ninf is 3, Sinf the excess, and the objective is shown. While
    // any is infeasible, value is printed under Sinf and the objective as 0.
    const bool feasible = note.infeasible == 0;
    const Integer missed = note.infeasible + note.stretched;
    if (iteration_ == 0 && missed > 0) minor_(" XXX Infeasible.");
    // The remainder keeps to five digits, so that a blank is left in the field of six: 123456 is
    // shown as 23456.
    minor_("%6ld%9.1e%6ld%9.1e%15.6e%9.1e", iteration_ % 100000, note.step, missed, feasible ? note.excess : note.value,
           feasible ? note.value : 0.0, note.gradient_norm);
}

// With superbasic variables and a reduced Hessian there is more to tell.
void NonlinearReport::long_line(const IterationNote& note)
{
    // Selects the end of the heading and the fields below it together, so that they always match.
    const Integer detail = note.aim == Aim::quadratic ? 2 : note.superbasics > 0 ? 1 : 0;
    static constexpr const char* more[] = {"", " Norm rg   nS", " Norm rg   nS Cond Hz"};
    // The exchange has to stand first: behind the other condition it could be skipped, and the
    // flag left set would print the heading again on the next line.
    if (std::exchange(wants_minor_heading_, false) || detail != last_detail_)
        minor_("\n   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp%s",
               more[detail]);
    last_detail_ = detail;
    // Fields without a heading become empty texts, so one format serves all three layouts.
    const Text gradient = detail > 0 ? Text("%8.1e%5ld", note.gradient_norm, note.superbasics) : Text("");
    const Text condition = detail > 1 ? Text("%8.1e", condition_) : Text("");
    minor_("%6ld%3ld%9.1e%6ld%6ld%6ld%6ld%8.1e%9.1e%5ld%16.8e%6ld%6ld%4ld%s%s", iteration_ % 100000, note.section,
           note.reduced_cost, number_of(note.entered), number_of(note.left_superbasics), number_of(note.left_basis),
           number_of(note.exchanged), note.step, note.pivot, note.infeasible + note.stretched, note.value, note.l,
           note.u, note.compressions, static_cast<const char*>(gradient), static_cast<const char*>(condition));
}

void NonlinearReport::hessian_indefinite(bool clearly, double square, double smallest)
{
    say_(clearly ? " XXX Indefinite reduced Hessian at itn %6ld.\n     Square of diag, min diag = %9.1e%9.1e."
                 : " XXX Hessian numerically indefinite at itn %6ld.\n     Square of diag, min diag = %9.1e%9.1e.",
         iteration_, square, smallest);
}

// ---- The basis ----

void NonlinearReport::factors_line(const BasisFactors& factors, Integer rows) const
{
    const LuFactors& f = factors.factors();
    const LuStatistics& lu = factors.statistics();
    // Growth of the factors over the basis in percent: 1000 elements that become 300 in L and 900
    // in U give 20. The lower limit of 1 avoids a division by zero.
    const double more = 100.0 * (f.l + f.u - factors.elements()) / std::max(factors.elements(), 1);
    detail_(" Compressns%5ld   Merit%10.2f   lenL%11ld   lenU%11ld   Increase%7.2f   m %6ld  Ut%6ld  d1%6ld",
            f.compressions, lu.merit_sum / rows, f.l, f.u, more, rows, lu.column_singletons, lu.columns_then);
}

void NonlinearReport::basis_factorised(const BasisFactors& factors)
{
    const LuFactors& f = factors.factors();
    const LuStatistics& lu = factors.statistics();
    factors_ = f.l + f.u;
    // Beginning with 100.0 keeps the arithmetic in floating point, where the square of m can't
    // overflow: 500 elements in 100 rows give 5 percent.
    detail_(" Nonlinear%6ld   Linear%9ld   Slacks%9ld   Elems%10ld   Density%8.2f", basis_.nonlinear,
            basis_.columns - basis_.nonlinear, basis_.slacks, basis_.elements, 100.0 * basis_.elements / f.m / f.m);
    // For a singular basis only the line above is printed.
    if (f.rank < f.m) return;
    factors_line(factors, f.m);
    const double growth = lu.largest_element > 0.0 ? lu.largest_u / lu.largest_element : 0.0;
    detail_(" Lmax%11.1e   Bmax%11.1e   Umax%11.1e   Umin%11.1e   Growth%9.1e   Lt%6ld  bp%6ld  d2%6ld",
            lu.largest_multiplier, lu.largest_element, lu.largest_u, lu.smallest_pivot, growth, lu.row_singletons,
            f.m - lu.column_singletons - lu.row_singletons, lu.columns_dense);
}
void NonlinearReport::choice_factorised(const BasisFactors& factors, Integer rows)
{
    const LuStatistics& lu = factors.statistics();
    factors_line(factors, rows);
    // The empty string fills 57 columns, which puts Lt, bp and d2 below those of basis_factorised.
    detail_("                   BSmax%10.1e%57sLt%6ld  bp%6ld  d2%6ld", lu.largest_element, "", lu.row_singletons,
            rows - lu.column_singletons - lu.row_singletons, lu.columns_dense);
}
void NonlinearReport::basis_chosen(Integer swaps)
{
    // Kept even if it is 0, so that no earlier count remains.
    swaps_ = swaps;
    if (swaps > 0) say_(" XXX BS Factorize. No. of (B S) changes = %6ld.", swaps);
}
void NonlinearReport::factors_grow(Integer missing)
{
    // Adds in 64 bits and stops at the largest 32-bit integer instead of overflowing.
    const auto add = [](Integer length, std::int64_t more) {
        return static_cast<Integer>(std::min<std::int64_t>(length + more, INT32_MAX));
    };
    // Each missing element asks for two integers and one real: 1000 missing raise the sizes by
    // 2000 and 1000. Missing is widened before it is doubled, as the product may not fit.
    const Integer integers = add(integers_, 2 * std::int64_t{missing}), reals = add(reals_, missing);
    say_(
        "\n XXX Not enough workspace to perform the factorization\n"
        "                                Current    Recommended\n"
        " Total Integer workspace%15ld%15ld\n Total real    workspace%15ld%15ld",
        integers_, integers, reals_, reals);
    // Only now, since the message shows the old sizes as current; a further shortage adds to the
    // new ones.
    integers_ = integers;
    reals_ = reals;
    ++comm_->nrestart;
    print_("\n XXX Basis factors too large for workspace.\n     Reallocating and restarting....");
}

}  // namespace xel::optim::sparse
