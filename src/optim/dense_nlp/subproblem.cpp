/*
 * Computes the step of a major iteration from a quadratic program posed in the step itself: its
 * bounds are measured from the point reached. find_feasible_point builds the first working set,
 * and solve carries it on from call to call, together with the factor R and the gradient, which
 * are turned along with the set's frame. The results stand in step. Between the solver and
 * measure(), res_ holds -R dx, and whatever changes dx on the way has to keep that true. solve
 * returns false when memory has run out.
 */
#include "optim/dense_nlp/subproblem.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/tolerances.hpp"

namespace xel::optim {
namespace {

// precision^-0.33: constraints that would make the working set's condition worse are left out of it at the start.
constexpr double condition_limit = 184024.0;

// Beside the largest element of the Hessian's factor smaller ones count as zero: a Jacobian, which that of a sum of
// squares may come from, can lack full rank.
double rank_tolerance(const SmoothProgram& program)
{
    // With 10 variables this is about 1.1e-13; the cap of 1e-6 takes over at some 9e7 variables.
    return program.objective.residuals() > 0 ? std::min(1e-6, 100.0 * precision * program.n()) : 0.0;
}

}  // namespace

// memory_ sets the pointers while it is initialised, so it must stay declared after them: the
// nullptr of a pointer declared later would wipe out its array. Arrays for general rows have
// set.nclin elements, since the set counts linear and nonlinear rows together, whereas
// program.nclin() counts the linear ones.
Subproblem::Subproblem(const SmoothProgram& program, const Differences& differences, const GeneralRows& rows,
                       WorkingSet& set, HessianFactor& r, const Xel_Optim_Options& options)
    : program_(program),
      differences_(differences),
      rows_(rows),
      set_(set),
      r_(r),
      rules_{options.fmax_iter, options.minor_max_iter, options.inf_step, rank_tolerance(program),
             static_cast<Integer>(program.linear.count())},
      memory_(array(step.dx, set.n), array(step.change, set.nclin), array(step.rdx, set.n), array(step.hdx, set.n),
              array(gradient, set.n), array(rlam, set.n), array(lower_, program.count()),
              array(upper_, program.count()), array(weights_, program.count()), array(res_, set.n), array(res0_, set.n),
              array(p_, set.n), array(ap_, set.nclin), array(hz_, set.n), array(work_, set.n),
              array(chosen_, set.nclin))
{
    // The multipliers go straight into the array of the options, which isn't owned here and needs
    // room for program.count() elements.
    step.lambda = options.lambda;
    if (!memory_) return;
    std::fill_n(res0_, set.n, 0.0);
    std::fill_n(rlam, set.n, 0.0);
    std::fill_n(step.dx, set.n, 0.0);
}

LeastSquaresProgram Subproblem::program(const char* name, const LinearConstraints& constraints, double x[], double ax[])
{
    // Registered here, these arrays are turned with the frame as constraints come and go. Both
    // programs of this class share them and the scratch arrays, so one must be done with before
    // the next is set up.
    set_.vectors[0] = step.hdx;
    r_.residuals[0] = res_;
    r_.residuals[1] = res0_;
    return {.name = name,
            .constraints = constraints,
            .set = set_,
            .wtinf = weights_,
            .x = x,
            .ax = ax,
            .lambda = step.lambda,
            .rlam = rlam,
            .p = p_,
            .ap = ap_,
            .hz = hz_,
            .work = work_};
}

Ending Subproblem::find_feasible_point(const Crash& crash, const Monitor& monitor, double& violation)
{
    std::fill_n(weights_, program_.count(), 1.0);
    // Another start may have left constraints in the set. Nothing follows its frame yet.
    set_.nfree = set_.n;
    set_.nactiv = 0;
    set_.unitq = true;
    LeastSquaresProgram feasible = program("FP", program_.linear, program_.x, program_.ax);
    const ChosenConstraints start =
        choose_constraints(crash, program_.linear, set_.state, chosen_, program_.x, program_.ax, p_, work_);
    for (std::ptrdiff_t i = 0; i < program_.nclin(); ++i) set_.asize = std::max(set_.asize, rows_.lengths[i]);
    fix_chosen_variables(set_);
    // This limit is about 9.5e7, far looser than condition_limit in linearise().
    if (!add_chosen_constraints(set_, chosen_, start.nactiv, 1.0 / std::sqrt(precision), false))
        return Ending::out_of_memory;
    if (!place(feasible).satisfied) {
        // The constraints chosen can't all hold.
        if (!empty_working_set()) return Ending::out_of_memory;
        place(feasible);
    }
    const Ending ending = xel::optim::solve(feasible, rules_, monitor);
    violation = feasible.suminf;
    if (ending == Ending::optimal)
        program_.linear.keep_within(program_.x);  // else the states and the violation belong to this x
    // keep_within may have moved x, so A x is computed afresh.
    program_.linear.multiply(program_.x, program_.ax);
    return ending;
}

bool Subproblem::solve(const MeritFunction& merit, const Monitor& monitor, const Trace& trace)
{
    // The gradient has to follow the frame before linearise() begins to change it.
    set_.vectors[1] = gradient;
    set_bounds(merit);
    step.iterations = 0;
    if (!linearise() || !run(monitor, trace)) return false;
    // The second run happens at most once; linear constraints still violated after it don't make
    // solve() fail.
    if (violates_linear() && !(empty_working_set() && run(monitor, trace))) return false;
    if (set_.nactiv == 0) end_at_bounds();  // else constraints in the working set would no longer hold
    count_members();
    step.feasible = violated_ == 0 || program_.ncnlin() == 0;
    // This comes before the search of the null space, which returns early where nz is 0 and leaves
    // these results standing.
    measure();
    if (!step.feasible) minimise_in_null_space(trace);
    return true;
}

// The quadratic program lets variables a little beyond their bounds, and a long step would magnify that.
void Subproblem::end_at_bounds()
{
    const LinearConstraints& bounds = program_.linear;
    // With x = 0.25, bl = 0 and dx = -0.2500001 the step becomes -0.25.
    for (std::ptrdiff_t j = 0; j < set_.n; ++j)
        step.dx[j] = std::min(std::max(step.dx[j], bounds.bl[j] - program_.x[j]), bounds.bu[j] - program_.x[j]);
    bounds.multiply(step.dx, step.change);
}

// Sets the bounds of the step, from those of the point.
void Subproblem::set_bounds(const MeritFunction& merit)
{
    const LinearConstraints& bounds = program_.linear;
    const std::ptrdiff_t linear = bounds.count(), count = program_.count();
    double heaviest = 0.0;
    for (std::ptrdiff_t j = 0; j < count; ++j) {
        const double value = program_.value(j);
        // A lower bound of 2 at the value 5 becomes -3. Missing bounds are copied unchanged, so
        // that they still count as infinite.
        double& lower = lower_[j] = bounds.has_lower(j) ? bounds.bl[j] - value : bounds.bl[j];
        double& upper = upper_[j] = bounds.has_upper(j) ? bounds.bu[j] - value : bounds.bu[j];
        weights_[j] = 1.0;
        if (j < linear) {
            // A linear constraint within its tolerance counts as met exactly, so that the step 0
            // meets it: 5e-9 under a tolerance of 1e-8 becomes 0.
            if (bounds.has_lower(j) && std::fabs(lower) <= bounds.tolerance(j)) lower = 0.0;
            if (bounds.has_upper(j) && std::fabs(upper) <= bounds.tolerance(j)) upper = 0.0;
            continue;
        }
        const double violation = program_.violation(j);
        if (violation == 0.0) continue;
        weights_[j] = merit.weight(j - linear, std::fabs(violation));
        heaviest = std::max(heaviest, weights_[j]);
    }
    // Weights are relative: a heaviest one of 4 becomes 1, and the 1 of a constraint that is met
    // becomes 0.25. The floor below keeps small weights from vanishing beside the largest.
    if (heaviest > 0.0) divide(count, heaviest, weights_);
    const double least = eps_09 * extremes(count, weights_).largest;
    for (std::ptrdiff_t j = 0; j < count; ++j) weights_[j] = std::max(weights_[j], least);
}

// Brings the nonlinear constraints of the working set up to date. They come last in it, and those that are furthest off
// first among them.
bool Subproblem::linearise()
{
    const Integer n = set_.n, nclin = program_.nclin(), ncnlin = program_.ncnlin();
    const auto is_member = [&](Integer i) { return set_.state[n + i - 1] > state::free; };
    // The leading linear members stay, and what follows the first break is added anew. With nclin
    // = 5 and kactiv = 3, 1, 7, 2, all still members, 3 and 1 are kept and chosen_ becomes 2, 7.
    Integer kept = 0, count = 0;
    while (kept < set_.nactiv && set_.kactiv[kept] <= nclin && is_member(set_.kactiv[kept])) ++kept;
    for (Integer k = kept; k < set_.nactiv; ++k)
        if (set_.kactiv[k] <= nclin && is_member(set_.kactiv[k])) chosen_[count++] = set_.kactiv[k];
    const Integer linear = count;
    for (Integer i = nclin + 1; i <= nclin + ncnlin; ++i)
        if (is_member(i)) chosen_[count++] = i;
    // lower_ and upper_ are measured from the point already, so their size is the distance;
    // set_bounds() must have run before.
    const auto distance = [&](Integer i) {
        const std::ptrdiff_t j = n + i - 1;
        return std::fabs(set_.state[j] == state::lower ? lower_[j] : upper_[j]);
    };
    insertion_sort(chosen_ + linear, chosen_ + count, [&](Integer i, Integer k) { return distance(i) > distance(k); });

    // What the last subproblem left besides the gradient and R is of no use any more, and needn't follow.
    set_.vectors[0] = r_.residuals[0] = r_.residuals[1] = nullptr;
    while (set_.nactiv > kept) set_.remove_constraint(set_.nactiv - 1);
    // A variable whose state no longer puts it on a bound is freed before constraints are added.
    for (Integer k = set_.nfree; k < n; ++k)
        if (set_.state[set_.kx[k] - 1] <= state::free && !set_.free_variable(k)) return false;
    // The new rows must stand here before the constraints are added from them, and their lengths
    // before asize is taken.
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        double* const row = rows_.jacobian + i * n;
        differences_.copy_clear(program_.constraints, i, program_.x, row);
        rows_.lengths[nclin + i] = length(n, row);
    }
    // Starting from 0 keeps long rows outside the working set from counting.
    set_.asize = 0.0;
    for (Integer k = 0; k < kept; ++k) set_.asize = std::max(set_.asize, rows_.lengths[set_.kactiv[k] - 1]);
    for (Integer k = 0; k < count; ++k) set_.asize = std::max(set_.asize, rows_.lengths[chosen_[k] - 1]);
    return add_chosen_constraints(set_, chosen_, count, condition_limit, false);
}

bool Subproblem::empty_working_set()
{
    while (set_.nactiv > 0) set_.remove_constraint(set_.nactiv - 1);
    // Members leave one by one, instead of by resetting the counts as at the start, because the
    // gradient may follow the frame by now.
    while (set_.nfree < set_.n)
        if (!set_.free_variable(set_.nfree)) return false;
    std::fill_n(set_.state, program_.count(), state::free);
    return true;
}

bool Subproblem::run(const Monitor& monitor, const Trace& trace)
{
    // The step stands in for x and its change for A x, and the linearised rows of c count as
    // general constraints like those of A.
    LeastSquaresProgram quadratic = program("QP subproblem",
                                            {set_.n, set_.nclin, rows_.all, lower_, upper_, program_.linear.inf_bound,
                                             program_.linear.featol, rows_.lengths},
                                            step.dx, step.change);
    std::fill_n(step.dx, set_.n, 0.0);
    place(quadratic);
    trace.vector(2, "e04ucm:\nDX ...\n", set_.n, step.dx, "%15.5e");
    const Ending ending = xel::optim::solve(quadratic, rules_, monitor);
    trace.line(1, "e04ucu:\nNQPERR = %1ld\n", static_cast<Integer>(ending));
    // Added up, since solve() may run the program twice; it clears the count first.
    step.iterations += quadratic.iterations;
    violated_ = quadratic.numinf;
    // Other endings don't fail: violated_ tells what the step leaves unmet.
    return ending != Ending::out_of_memory;
}

bool Subproblem::violates_linear() const
{
    // States below free mark violated constraints. Nonlinear ones come after the first
    // linear.count() states and aren't asked.
    return violated_ > 0 &&
           std::any_of(set_.state, set_.state + program_.linear.count(), [](Integer is) { return is < state::free; });
}

void Subproblem::count_members()
{
    // With nclin = 5 and kactiv = 3, 7, 2 there is one nonlinear member and two linear ones.
    // Variables on bounds aren't counted.
    step.nonlinear = static_cast<Integer>(
        std::count_if(set_.kactiv, set_.kactiv + set_.nactiv, [&](Integer i) { return i > program_.nclin(); }));
    step.linear = set_.nactiv - step.nonlinear;
    for (std::ptrdiff_t j = program_.linear.count(); j < program_.count(); ++j) {
        // A multiplier of the wrong sign becomes 0: -0.2 at a lower bound, or 0.2 at an upper one.
        // Equalities keep either sign.
        if (set_.state[j] == state::lower) step.lambda[j] = std::max(step.lambda[j], 0.0);
        if (set_.state[j] == state::upper) step.lambda[j] = std::min(step.lambda[j], 0.0);
    }
}

Triangle<const double> Subproblem::triangle(std::ptrdiff_t order) const
{
    // A view of the leading part of R, which shares its storage.
    return {r_.r.first, r_.r.down + 1, 0, 1, order, order, true};
}

void Subproblem::measure()
{
    const Integer n = set_.n;
    step.length = length(n, step.dx);
    step.slope = dot(n, program_.g, step.dx);
    // With R = 2 and dx = 3, res_ is -6, so rdx is 6, the curvature 36 and hdx 12.
    copy_scaled(n, -1.0, res_, step.rdx);
    step.curvature = dot(n, step.rdx, step.rdx);
    std::copy_n(step.rdx, n, step.hdx);
    triangular_product<double>(Transpose, NotUnitTriangular, triangle(n), step.hdx);
}

// How far the step may go on from the nearest one until it breaks a bound or a linear constraint.
double Subproblem::part_within_bounds(const double nearest[]) const
{
    const LinearConstraints& bounds = program_.linear;
    double part = 1.0;
    for (std::ptrdiff_t j = 0; j < bounds.count(); ++j) {
        const double there = bounds.value(j, step.dx, step.change);
        const double here = j < bounds.n ? nearest[j] : dot(bounds.n, &bounds.a(j - bounds.n, 0), nearest);
        const double limit = there > here ? upper_[j] : lower_[j], tolerance = bounds.featol[j];
        const double excess = there > here ? there - limit : limit - there;
        // From 1 towards 5 with a limit of 3 the part is 0.5. It is 0 where the nearest step is
        // already beyond the limit.
        if (std::fabs(limit) < bounds.inf_bound && excess > tolerance)
            part = std::min(part, std::max((limit - here) / (there - here), 0.0));
    }
    return part;
}

void Subproblem::minimise_in_null_space(const Trace& trace)
{
    const Integer n = set_.n, nz = set_.nz();
    std::fill_n(step.lambda, program_.count(), 0.0);
    if (nz == 0) return;
    double *const dx = step.dx, *const rdx = step.rdx, *const nearest = hz_;
    std::copy_n(dx, n, nearest);
    set_.enter_frame(Columns::all, dx);
    // The rest of dx in the frame decides the values of the working set's constraints, so only the
    // first nz elements may be chosen anew.
    std::fill_n(dx, nz, 0.0);
    std::copy_n(dx, n, rdx);
    triangular_product<double>(NoTranspose, NotUnitTriangular, triangle(n), rdx);

    // Solves R'R z = -(g + R'v) for these elements, where v is what the rest of dx adds to R dx.
    // With R = 2, g = 6 and v = 1, z is -(3 + 1) / 2 = -2.
    std::copy_n(gradient, nz, dx);
    triangular_solve<double>(Transpose, NotUnitTriangular, triangle(nz), dx);
    axpy(nz, 1.0, rdx, dx);
    copy_scaled(nz, -1.0, dx, p_);
    negate(nz, dx);
    triangular_solve<double>(NoTranspose, NotUnitTriangular, triangle(nz), dx);

    set_.leave_frame(Columns::all, dx);
    const auto follow_rows = [&] {
        const Rectangle<const double> rows{rows_.all.first, rows_.all.down, set_.nclin, n, set_.nclin, n};
        general_product<double>(NoTranspose, rows, 1.0, dx, 0.0, step.change);
    };
    follow_rows();
    // p_ is R z, so rdx is R dx again: 1 - 4 = -3 in the example, and g + R'(-3) = 0.
    axpy(nz, 1.0, p_, rdx);
    // This step may lead across linear constraints that the nearest step keeps to.
    if (const double part = part_within_bounds(nearest); part < 1.0) {
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            dx[j] = nearest[j] + part * (dx[j] - nearest[j]);
            // R dx is linear in dx, and -res_ is still that of the nearest step, so res_ may not
            // be overwritten before this.
            rdx[j] = part * rdx[j] - (1.0 - part) * res_[j];
        }
        follow_rows();
    }
    // measure() takes R dx from res_.
    copy_scaled(n, -1.0, rdx, res_);
    trace.vector(2, "e04ucu:\nDX recomputed with null space portion...\n", n, dx, "%15.5e");
    measure();
}

}  // namespace xel::optim
