/*
 * Picks the constraints that a solver begins with and builds its working set from them. The choice
 * is made first, on states and a scratch point alone, and limited to as many constraints as there
 * are variables. Then the chosen variables are fixed, and the general constraints are added one by
 * one, where those that depend on earlier ones are turned away. If a vertex is wanted, temporarily
 * fixed variables fill the gaps, both in the choice and after such rejections.
 */
#include "optim/dense_qp/starting_set.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/working_set_trace.hpp"

namespace xel::optim {
namespace {

// Each method takes constraints only while there is room, so the order of the calls is the order
// of preference. What is taken is marked in state_; general constraints are also listed in
// chosen_, with the entry of least_ at the same place.
class Chooser {
public:
    Chooser(const Crash& crash, const LinearConstraints& constraints, Integer state[], Integer chosen[], double point[],
            double ax[], double least[])
        : crash_(crash),
          constraints_(constraints),
          state_(state),
          chosen_(chosen),
          point_(point),
          ax_(ax),
          least_(least)
    {
    }

    void start_states();
    void take_bounds_nearby();
    void take_constraints_nearby();
    void fill_up();
    ChosenConstraints result() const { return {nactiv_, constraints_.n - nfixed_}; }

private:
    bool has_room() const { return nfixed_ + nactiv_ < constraints_.n; }
    void take(std::ptrdiff_t j, Integer state);
    // How far a value is from the nearer one of its bounds, and which one that is.
    struct Distance {
        double size;
        Integer state;
    };
    Distance distance(std::ptrdiff_t j, double value) const;
    double relative_distance(std::ptrdiff_t j, double value, double bound) const;

    const Crash& crash_;
    const LinearConstraints& constraints_;
    Integer *const state_, *const chosen_;
    double *const point_, *const ax_, *const least_;
    Integer nactiv_ = 0, nfixed_ = 0;
};

// Needs room for one more. General constraints are listed by their own number from 1: with 5
// variables, j = 7 becomes 3.
void Chooser::take(std::ptrdiff_t j, Integer state)
{
    state_[j] = state;
    if (j >= constraints_.n) {
        least_[nactiv_] = 0.0;
        chosen_[nactiv_++] = static_cast<Integer>(j - constraints_.n + 1);
        return;
    }
    ++nfixed_;
    // A temporary state names no bound to move to. It also has to leave point_ alone because
    // fill_up keeps its sums there.
    if (state != state::temporary) point_[j] = constraints_.bound(j, state);
}

void Chooser::start_states()
{
    // Variables come first, so general constraints are the ones to go without when room runs out.
    // With 2 variables and 3 equalities, the last one starts free.
    for (std::ptrdiff_t j = 0; j < constraints_.count(); ++j) {
        const Integer start = starting_state(constraints_, j, crash_.warm, state_[j]);
        if (start != state::free && has_room()) take(j, start);
        else state_[j] = state::free;
    }
}

void Chooser::take_bounds_nearby()
{
    for (std::ptrdiff_t j = constraints_.n - std::ptrdiff_t{1}; j >= 0 && has_room(); --j) {
        if (state_[j] != state::free) continue;
        // The tolerance is relative: unless the start is to be kept, a bound of 9 and a crash_tol
        // of 0.01 let a variable be 0.1 away.
        const auto is_near = [&](double bound) { return relative_distance(j, point_[j], bound) <= crash_.crash_tol; };
        // Where both bounds are near, the upper one is taken.
        if (constraints_.has_upper(j) && is_near(constraints_.bu[j])) take(j, state::upper);
        else if (constraints_.has_lower(j) && is_near(constraints_.bl[j])) take(j, state::lower);
    }
}

double Chooser::relative_distance(std::ptrdiff_t j, double value, double bound) const
{
    const double room = constraints_.bu[j] - constraints_.bl[j];
    // To keep the start, distances are measured by the value itself or the room between the
    // bounds, which is far stricter near zero: with a bound of 0 and a value of 0.001, the first
    // size gives 1 and the second 0.001.
    const double size = crash_.keeps_start ? std::min(std::fabs(value), room) : 1.0 + std::fabs(bound);
    return bounded_quotient(std::fabs(value - bound), size);
}

Chooser::Distance Chooser::distance(std::ptrdiff_t j, double value) const
{
    const auto relative = [&](bool exists, double bound) {
        // A missing bound counts as farther than crash_tol, so it isn't chosen.
        return exists ? relative_distance(j, value, bound) : 2.0 * crash_.crash_tol;
    };
    const double lower = relative(constraints_.has_lower(j), constraints_.bl[j]);
    const double upper = relative(constraints_.has_upper(j), constraints_.bu[j]);
    return lower <= upper ? Distance{lower, state::lower} : Distance{upper, state::upper};
}

// The nearest ones first. Where rows are nearly alike, x may be near each of them, and yet they hold together only far
// away. So the farther away a constraint is, the larger the part of its row has to be that those before it don't span.
void Chooser::take_constraints_nearby()
{
    if (constraints_.nclin == 0 || !has_room()) return;
    const double farthest = 10.0 * crash_.crash_tol;  // that one may take x: less would drop rows that hold at a vertex
    // Comes after the bounds nearby, which have moved point_. General constraints taken below
    // don't move it, so one product serves all rounds.
    constraints_.multiply(point_, ax_);
    while (has_room()) {
        std::ptrdiff_t nearest = -1;
        // Beginning with the tolerance means that only constraints strictly nearer than it are
        // found.
        Distance best{crash_.crash_tol, state::free};
        for (std::ptrdiff_t j = constraints_.n; j < constraints_.count(); ++j) {
            if (state_[j] != state::free) continue;
            const Distance found = distance(j, ax_[j - constraints_.n]);
            if (found.size < best.size) {
                best = found;
                nearest = j;
            }
        }
        if (nearest < 0) return;
        take(nearest, best.state);
        // Replaces the 0 that take stored. With a crash_tol of 0.01, farthest is 0.1, and a
        // constraint at distance 0.005 must have at least 0.05 of its row's length outside the
        // span of those before it.
        least_[nactiv_ - 1] = best.size / farthest * constraints_.length(nearest);
    }
}

// Fixes those variables first that mean least to the general constraints chosen.
void Chooser::fill_up()
{
    const std::ptrdiff_t n = constraints_.n;
    // The point isn't needed any more once the constraints nearby are chosen, so its array is used
    // again. Afterwards it no longer holds a point.
    double* const sizes = point_;
    std::fill_n(sizes, n, 0.0);
    for (Integer k = 0; k < nactiv_; ++k) {
        const double* const row = &constraints_.a(chosen_[k] - 1, 0);
        for (std::ptrdiff_t j = 0; j < n; ++j) sizes[j] += std::fabs(row[j]);
    }
    while (has_room()) {
        // The search can't fail: with room left, fewer than n variables are fixed, so one is still
        // free. Of equal sums the first is taken.
        std::ptrdiff_t smallest = -1;
        for (std::ptrdiff_t j = 0; j < n; ++j)
            if (state_[j] == state::free && (smallest < 0 || sizes[j] < sizes[smallest])) smallest = j;
        take(smallest, state::temporary);
    }
}

}  // namespace

// A cold start takes equalities alone. A warm one keeps an old state if its bound still exists: an
// equality whose bounds now differ becomes free, as do violated and temporary states.
Integer starting_state(const LinearConstraints& constraints, std::ptrdiff_t j, bool warm, Integer old)
{
    const bool equal = constraints.bl[j] == constraints.bu[j];
    if (!warm) return equal ? state::equality : state::free;
    // Bounds may have changed since the states were made.
    const bool exists = old == state::lower ? constraints.has_lower(j)
                      : old == state::upper ? constraints.has_upper(j)
                                            : old == state::equality && equal;
    return exists ? old : state::free;
}

ChosenConstraints choose_constraints(const Crash& crash, const LinearConstraints& constraints, Integer state[],
                                     Integer chosen[], double x[], double ax[], double point[], double least[])
{
    for (std::ptrdiff_t j = 0; j < constraints.n; ++j) {
        // Only x more than slack outside a bound is moved onto it. The choice works on the copy
        // made below, so x doesn't follow to the bounds that are merely near.
        if (constraints.has_lower(j) && x[j] < constraints.bl[j] - crash.slack) x[j] = constraints.bl[j];
        if (constraints.has_upper(j) && x[j] > constraints.bu[j] + crash.slack) x[j] = constraints.bu[j];
    }
    std::copy_n(x, constraints.n, point);

    Chooser chooser(crash, constraints, state, chosen, point, ax, least);
    chooser.start_states();
    if (!crash.warm) {
        chooser.take_bounds_nearby();
        chooser.take_constraints_nearby();
    }
    if (crash.vertex) chooser.fill_up();
    return chooser.result();
}

// Expects a set without general constraints, whose variables are all free. There, fixing a
// variable is a matter of order: fixed ones stand behind the nfree free ones in kx.
void fix_chosen_variables(WorkingSet& set)
{
    const auto is_fixed = [&](std::ptrdiff_t place) { return set.state[set.kx[place] - 1] > state::free; };
    Integer fixed = 0;
    for (std::ptrdiff_t j = 0; j < set.n; ++j) fixed += set.state[j] > state::free;

    // Where the Hessian is singular, the columns that its factor leads with must keep their order. Without one, all
    // variables do.
    const HessianFactor* const hessian = set.hessian;
    if (hessian == nullptr || (hessian->rows > 0 && hessian->rows < set.n)) {
        // Going down from the last variable, each call may rely on the set being consistent, at
        // the price of updating it once per variable.
        for (Integer j = set.n - 1; j >= 0; --j)
            if (set.state[j] > state::free) set.fix_variable(j);
        return;
    }
    set.nfree = set.n - fixed;
    std::ptrdiff_t next = set.nfree;
    // Exchanges each fixed variable among the first nfree places with a free one behind them.
    // There are equally many of both, so next stays in range. With variables 1 and 3 of 4 fixed,
    // places 0 and 3 are exchanged and kx becomes 4, 2, 3, 1.
    for (std::ptrdiff_t k = 0; k < set.nfree; ++k) {
        if (!is_fixed(k)) continue;
        while (is_fixed(next)) ++next;
        set.exchange_variables(k, next++);
    }
}

bool add_chosen_constraints(WorkingSet& set, const Integer chosen[], Integer count, double condition_limit, bool vertex,
                            const Trace& trace, const double least[])
{
    for (Integer k = 0; k < count; ++k) {
        const std::ptrdiff_t i = chosen[k] - std::ptrdiff_t{1};
        trace.line(1, "\ne04nfq:\n Constraint added\n   *nactiv = %1ld  *nz = %1ld  *nfree = %1ld\n", set.nactiv,
                   set.nz(), set.nfree);
        trace.line(1, "iadd = %1ld  jadd = %1ld\n", i + 1, set.n + i + 1);
        const WorkingSet::Addition addition = set.add_constraint(i, condition_limit, least != nullptr ? least[k] : 0.0);
        if (addition.outcome == WorkingSet::Outcome::out_of_memory) return false;
        if (addition.outcome == WorkingSet::Outcome::done) continue;
        trace_rejection(trace, "\ne04nfq", " ", set, addition.size);
        // A rejected constraint isn't in the set, so its state must not say so. The rest are still
        // tried.
        set.state[set.n + i] = state::free;
    }
    // Each rejection leaves a column of Z that the choice had counted as used. Fixing one variable
    // at a time removes these until none is left.
    while (vertex && set.nz() > 0) {
        const Integer j = set.most_free_variable();
        if (!set.unitq) trace_addition(trace, set, j);
        set.fix_variable(j);
        set.state[j] = state::temporary;
    }
    return true;
}

bool start_set(const Crash& crash, const LinearConstraints& constraints, WorkingSet& set, Integer chosen[], double x[],
               double ax[], double point[], double work[], const Trace& trace)
{
    const Integer n = set.n;
    trace.line(1, "\n e04mft:\nstart = %s  nclin = %1ld nctotl = %1ld\n", crash.warm ? "Warm" : "Cold", set.nclin,
               constraints.count());
    trace.vector(2, "e04mft", "variables before crash", n, x);
    // work carries the least sizes from the choice to the additions at the end, so nothing in
    // between may overwrite it.
    const ChosenConstraints start = choose_constraints(crash, constraints, set.state, chosen, x, ax, point, work);
    trace.line(1, "\n e04mft:\n   Working set selected ...\nnfixed = %1ld  *nactiv = %1ld *nartif = %1ld\n",
               n - start.nfree, start.nactiv, std::count(set.state, set.state + n, state::temporary));
    trace.vector(2, "e04mft", "variables after  crash", n, x);
    // Variables are fixed before any general constraint is added, while reordering them is all it
    // takes.
    fix_chosen_variables(set);
    // A set in a worse condition would begin with half of the digits lost.
    const double condition_limit = 1.0 / std::sqrt(precision);
    return add_chosen_constraints(set, chosen, start.nactiv, condition_limit, crash.vertex, trace, work);
}

}  // namespace xel::optim
