/*
 * Solves a strictly convex quadratic program from the unconstrained minimum, by driving one
 * violated constraint at a time to its bound. The driver at the end alternates between asking for
 * a violated constraint and taking a step towards it. A step either reaches the constraint, which
 * then joins the working set, or first drops a member whose multiplier would change its sign, and
 * the same constraint is pursued again. Gradient, normal and steps are kept in the frame of the
 * working set, and x in the order of the variables.
 */
#include "optim/dense_qp/start_from_outside.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/multipliers.hpp"
#include "optim/dense_qp/semidefinite_factor.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {
namespace {

// As a step length: nothing limits the step.
constexpr double never = std::numeric_limits<double>::infinity();

class DualMethod {
public:
    DualMethod(const LinearConstraints& constraints, Integer state[], double x[], double ax[])
        : constraints_(constraints),
          n_(constraints.n),
          x_(x),
          ax_(ax),
          memory_(array(kx_, n_), array(gradient_, n_), array(normal_, n_), array(step_, n_), array(change_, n_),
                  array(multipliers_, n_), array(rates_, n_), array(work_, n_), array(r_, n_, n_), array(spike_, n_),
                  array(below_, n_)),
          set_(n_, constraints.nclin, constraints.a, state, kx_)
    {
    }
    // To be asked before start, which writes to the arrays at once.
    explicit operator bool() const { return memory_ && set_; }

    // False: H isn't clearly positive definite.
    bool start(const StoredHessian& hessian, const double c[], double rank_tol);
    // There is a violated constraint, or the last one isn't satisfied yet.
    bool has_violated() { return chosen_ >= 0 || choose_violated(); }
    // One step towards it. False: there is none that gets nearer.
    bool step();

private:
    struct Blocking {
        double length = never;
        std::ptrdiff_t place = -1;  // of the multiplier that would change its sign
    };
    bool choose_violated();
    Blocking find_blocking() const;
    bool take_in();

    const LinearConstraints& constraints_;
    const Integer n_;
    double *const x_, *const ax_;
    Integer* kx_ = nullptr;
    double *gradient_ = nullptr, *normal_ = nullptr, *step_ = nullptr, *change_ = nullptr;
    double *multipliers_ = nullptr, *rates_ = nullptr, *work_ = nullptr;
    double *r_ = nullptr, *spike_ = nullptr, *below_ = nullptr;
    // Members are initialised in the order they are declared. This one stands behind the pointers,
    // whose null initialisers would otherwise undo what it stores, and before set_, which is built
    // with kx_.
    const WorkArrays memory_;
    WorkingSet set_;
    HessianFactor factor_;

    // -1: none is being pursued. Otherwise violation_ is what is left of its violation, and
    // multiplier_ the sum of the step lengths so far.
    std::ptrdiff_t chosen_ = -1;
    double side_ = 0.0;  // 1: at its lower bound, -1: at the upper one
    double violation_ = 0.0, multiplier_ = 0.0;
};

bool DualMethod::start(const StoredHessian& hessian, const double c[], double rank_tol)
{
    std::iota(kx_, kx_ + n_, 1);
    std::fill_n(set_.state, constraints_.count(), state::free);
    const MatrixView<double> r{r_, n_};
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        std::copy(hessian.h + i * hessian.tdh + i, hessian.h + i * hessian.tdh + n_, &r(i, i));
        largest = std::max(largest, r(i, i));
    }
    const std::ptrdiff_t rank = factorise_semidefinite(
        r, n_, rank_tol * largest, [&](std::ptrdiff_t k, std::ptrdiff_t l) { std::swap(kx_[k], kx_[l]); });
    // The solves below divide by all n_ diagonal elements of R.
    if (rank < n_) return false;

    factor_ = {r, n_, n_, {}, spike_, below_};
    // Later steps read the factor and the gradient without computing them afresh, so the set has
    // to know both and carry them along as its frame changes.
    set_.hessian = &factor_;
    set_.vectors[0] = gradient_;
    set_.asize = extremes(constraints_.nclin, constraints_.anorm).largest;
    // At the unconstrained minimum the gradient vanishes.
    std::fill_n(gradient_, n_, 0.0);
    // Solves R'R p = -c, with c in the order that the pivoting left in kx_. For one variable with
    // h = 4 and c = -8, R is 2 and the two solves turn 8 into 4 and then 2, where 4 * 2 - 8 = 0.
    for (std::ptrdiff_t k = 0; k < n_; ++k) step_[k] = c != nullptr ? -c[kx_[k] - 1] : 0.0;
    triangular_solve<double>(Transpose, NotUnitTriangular, factor_.leading_triangle(n_), step_);
    triangular_solve<double>(NoTranspose, NotUnitTriangular, factor_.leading_triangle(n_), step_);
    for (std::ptrdiff_t k = 0; k < n_; ++k) x_[kx_[k] - 1] = step_[k];
    return true;
}

bool DualMethod::choose_violated()
{
    constraints_.multiply(x_, ax_);
    chosen_ = -1;
    double worst = 0.0;
    for (std::ptrdiff_t j = 0; j < constraints_.count(); ++j) {
        if (set_.state[j] > state::free) continue;
        const double value = constraints_.value(j, x_, ax_), length = constraints_.length(j);
        const double below = constraints_.has_lower(j) ? constraints_.bl[j] - value : 0.0;
        const double above = constraints_.has_upper(j) ? value - constraints_.bu[j] : 0.0;
        // At most one of the two is positive unless the bounds cross.
        const double violation = std::max(below, above);
        // What is left to the tolerances would be missing in the solution.
        if (!(violation > 0.01 * constraints_.tolerance(j)) || violation <= worst * length) continue;
        // Violations are compared relative to the length of the row: 3 at length 10 counts 0.3 and
        // loses to 1 at length 2.
        worst = violation / length;
        chosen_ = j;
        side_ = below > above ? 1.0 : -1.0;
        violation_ = violation;
    }
    multiplier_ = 0.0;
    return chosen_ >= 0;
}

// The multipliers of the set change at the rates given, while that of the chosen constraint grows.
DualMethod::Blocking DualMethod::find_blocking() const
{
    Blocking found;
    for (std::ptrdiff_t k = 0; k < n_ - set_.nz(); ++k) {
        const std::ptrdiff_t j = set_.member(k);
        // The multiplier of an equality may have either sign, so it never blocks.
        if (set_.state[j] == state::equality) continue;
        const double sign = set_.state[j] == state::upper ? -1.0 : 1.0, rate = sign * rates_[k];
        if (rate <= 0.0) continue;
        // Multipliers at upper bounds are negative, hence the sign. A multiplier of 6 that falls
        // at the rate 2 reaches zero at length 3. One that rounding has put on the wrong side
        // gives length 0, not a negative step.
        const double length = std::max(sign * multipliers_[k], 0.0) / rate;
        if (length < found.length) found = {length, k};
    }
    return found;
}

bool DualMethod::step()
{
    const Integer nz = set_.nz();
    const std::ptrdiff_t j = chosen_;
    std::fill_n(normal_, n_, 0.0);
    // The side makes both kinds of bound alike: moving along normal_ always lessens the violation.
    if (j < n_) normal_[j] = side_;
    else copy_scaled(n_, side_, &constraints_.a(j - n_, 0), normal_);
    set_.enter_frame(Columns::all, normal_);

    // The way there that costs least, and how it changes the gradient.
    std::fill_n(step_, n_, 0.0);
    std::fill_n(change_, n_, 0.0);
    std::copy_n(normal_, nz, step_);
    double speed = 0.0;
    if (nz > 0) {
        const Triangle<const double> r = factor_.leading_triangle(nz);
        triangular_solve<double>(Transpose, NotUnitTriangular, r, step_);
        // Taken between the two solves, as it needs the half-solved vector: speed is how much
        // violation a unit of step length removes. With R = 2 and a normal of 1, that vector is
        // 0.5, speed is 0.25 and the step 0.25. A violation of 3 then needs length 12, which moves
        // x by 3.
        speed = dot(nz, step_, step_);
        general_product<double>(Transpose, factor_.leading_rows(nz), 1.0, step_, 0.0, change_);
        triangular_solve<double>(NoTranspose, NotUnitTriangular, r, step_);
    }
    // gradient_ leaves out the share of the chosen constraint until take_in adds it. This way its
    // part along Z stays zero during the step.
    axpy(n_, -1.0, normal_, change_);
    estimate_multipliers(set_, gradient_, multipliers_, work_);
    estimate_multipliers(set_, change_, rates_, work_);
    negate(n_, rates_);

    // If the set's rows span the normal, x can't get nearer while they all hold. Only the
    // multipliers move then, until one blocks and its constraint leaves. This also covers nz = 0,
    // where speed is 0.
    const bool is_independent = length(nz, normal_) > eps_08 * constraints_.length(j);
    const double needed = is_independent ? violation_ / speed : never;
    const Blocking blocking = find_blocking();
    const double alfa = std::min(needed, blocking.length);
    // Neither the constraint nor a multiplier ends the step: the constraint can't be met together
    // with the set. The negated comparison stops at NaN too.
    if (!(alfa < never)) return false;

    axpy(n_, alfa, change_, gradient_);
    multiplier_ += alfa;
    if (needed < never) {
        set_.leave_frame(Columns::z, step_);
        axpy(n_, alfa, step_, x_);
        violation_ -= alfa * speed;
    }
    if (needed <= blocking.length) return take_in();
    // The state is reset first, since the place no longer names this member after the removal.
    // chosen_ stays, so the next step goes on from here.
    set_.state[set_.member(blocking.place)] = state::free;
    return set_.remove(blocking.place);
}

bool DualMethod::take_in()
{
    const std::ptrdiff_t j = chosen_;
    // Has to precede the addition: normal_ is in the present frame, and the set doesn't turn it
    // along with gradient_. From now on the multiplier is estimated from the gradient like those
    // of the other members.
    axpy(n_, multiplier_, normal_, gradient_);
    const WorkingSet::Addition addition =
        j < n_ ? set_.fix_variable(j) : set_.add_constraint(j - n_, 1.0 / std::sqrt(precision));
    set_.state[j] = constraints_.bl[j] == constraints_.bu[j] ? state::equality
                  : side_ > 0.0                              ? state::lower
                                                             : state::upper;
    chosen_ = -1;
    return addition.outcome == WorkingSet::Outcome::done;
}

}  // namespace

Integer start_from_outside(const LinearConstraints& constraints, const StoredHessian& hessian, const double c[],
                           double rank_tol, Integer limit, Integer state[], double x[], double ax[])
{
    const Integer n = constraints.n;
    const Workspace<double> old(n);
    DualMethod method(constraints, state, x, ax);
    if (!old || !method) return 0;
    std::copy_n(x, n, old.data());
    // The start counts as a step, so success returns at least 1 and can't be mistaken for failure.
    // A limit below 2 leaves no room for success.
    Integer steps = 1;
    for (bool works = method.start(hessian, c, rank_tol); works && steps < limit; ++steps) {
        if (!method.has_violated()) {
            // NaN fails each comparison in choose_violated and would pass for a point without
            // violations.
            if (all_finite(n, x)) return steps;
            break;
        }
        works = method.step();
    }
    // Only x is restored; state and ax keep what the attempt left in them.
    std::copy_n(old.data(), n, x);
    return 0;
}

}  // namespace xel::optim
