#include "optim/dense_qp/quadratic_program.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/growing_tolerances.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/placement.hpp"
#include "optim/dense_qp/program_log.hpp"
#include "optim/dense_qp/ratio_test.hpp"
#include "optim/dense_qp/set_changes.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/dense_qp/violations.hpp"
#include "optim/dense_qp/working_set_trace.hpp"

namespace xel::optim {
namespace {

// Few programs need more than one. Those that ten don't help find no end with a hundred either.
constexpr int most_restarts = 10;
constexpr double unknown = std::numeric_limits<double>::quiet_NaN();

class ActiveSetMethod {
public:
    ActiveSetMethod(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor)
        : program_(program),
          set_(program.set),
          options_(options),
          monitor_(monitor),
          log_(program, options.name, monitor),
          tolerances_(options.ftol, options.reset_ftol, program.constraints, program.tolerances),
          limit_(options.fmax_iter),
          c_size_(program.c != nullptr ? length(program.set.n, program.c) : 0.0)
    {
    }
    Xel_EndState run();

private:
    // What is minimised: the sum of the violations until there are none, then the objective.
    enum class Phase { feasibility, linear, quadratic };

    void iterate();
    void end(Xel_EndState endstate) { end_ = endstate; }
    // Ends the run for want of memory, or since the Hessian's function asked for it.
    void abandon() { abandoned_ = true; }
    void stop() { abandoned_ = program_.stopped = true; }

    // Where the point stands
    void evaluate();
    void start_quadratic_phase();
    void measure();
    bool has_only_errors();
    void report();
    void trace_measures() const;
    bool is_finite() const { return std::isfinite(gfnorm_); }
    bool is_feasible() const { return phase_ == Phase::feasibility && program_.numinf == 0; }
    bool is_stationary() const;
    bool has_no_curvature();
    bool is_quadratic() const { return phase_ == Phase::quadratic; }
    ReducedHessian& hessian() const { return *program_.hessian; }

    // Changes of the working set without a step
    void release();
    Candidates judge_multipliers() const;
    bool may_release(const Candidates& candidates) const;
    bool has_room() const { return !is_quadratic() || set_.nrz < hessian().max_order; }
    Xel_EndState end_without_candidates(const Candidates& candidates) const;
    void release(const Candidates& candidates);

    // Steps
    void step();
    void choose_direction();
    void move_into_feasible_side();
    double expected_change(double alfa) const;
    bool is_dead_point() const { return is_quadratic() && small_gradient_ && hessian().is_singular(); }
    bool would_raise_objective(double alfa) const;
    Xel_EndState end_without_limit() const;
    bool is_flat(double part) const;
    bool is_led_astray(double alfa) const;
    void move(double alfa);
    bool add(const NearestConstraint& met);

    // Tolerances and rounding errors
    void look_after_tolerances();
    bool has_strayed();
    bool was_forced(const NearestConstraint& met) const;
    void place();
    bool is_acceptable() const;
    void start_again();
    void look_for_feasible_point();

    // The end
    bool settle();
    bool remains_infeasible();
    Xel_EndState lost() const;

    QuadraticProgram& program_;
    WorkingSet& set_;
    const Xel_Optim_Options& options_;
    const Monitor& monitor_;
    ProgramLog log_;
    StepRecord record_;
    GrowingTolerances tolerances_;

    Phase phase_ = Phase::feasibility;
    Xel_EndState end_ = Xel_EndStateNotSet;
    bool abandoned_ = false;
    Integer limit_;        // of the iterations so far
    Integer lasting_ = 0;  // violations that x had before, too
    bool was_feasible_ = false, report_is_due_ = true, stops_at_first_violated_ = false;
    int restarts_ = 0;

    const double c_size_;                    // the length of c
    double terms_ = 0.0;                     // that of the gradient's terms, where they were largest
    double gfnorm_ = 0.0;                    // that of the gradient, as far as the free variables go
    double size_ = 1.0;                      // of the objective and its gradient,
    double negligible_ = 0.0, least_ = 0.0;  // and what counts as zero in the gradient and the multipliers
    bool small_gradient_ = false, lone_gradient_ = false;
    int full_steps_ = 0;  // in succession, to the minimum in the space of the steps
    double pnorm_ = 0.0, slope_ = 0.0;
    bool has_drifted_ = false;      // tolerances have let x go past a bound since it was put on its set
    std::ptrdiff_t released_ = -1;  // the last constraint that left the set, if it wasn't a temporary one,
    Integer released_from_ = 0;     // and its state there
};

Xel_EndState ActiveSetMethod::run()
{
    set_.nrz = 0;
    place();
    evaluate();
    do {
        while (end_ == Xel_EndStateNotSet && !abandoned_) iterate();
    } while (!abandoned_ && !settle());
    return abandoned_ ? Xel_EndStateNotSet : end_;
}

void ActiveSetMethod::iterate()
{
    measure();
    report();
    if (!is_finite()) return end(program_.numinf > 0 ? Xel_Infeasible : Xel_Unbounded);
    if (is_feasible()) return program_.is("FP") ? end(Xel_Feasible) : start_quadratic_phase();
    if (has_no_curvature()) return end(Xel_Unbounded);
    if (is_stationary()) return release();
    step();
}

// ---- Where the point stands ----

void ActiveSetMethod::evaluate()
{
    const double expected = program_.value;
    double* const gradient = program_.gq();
    if (phase_ == Phase::feasibility) {
        set_.hessian = nullptr;
        const Violations found = find_violations(program_.constraints, program_.ones, program_.x, program_.ax,
                                                 set_.state, gradient, stops_at_first_violated_);
        if (found.count > 0) set_.enter_frame(Columns::all, gradient);
        program_.numinf = found.count;
        lasting_ = found.lasting;
        program_.value = found.sum;
        if (program_.numinf > 0 || !program_.is("LP")) return;
        was_feasible_ = true;
        phase_ = Phase::linear;
    }
    // Anew at each point: of a large cost, rounding errors would stay in the frame when its variable is fixed.
    if (program_.c != nullptr) std::copy_n(program_.c, set_.n, gradient);
    else std::fill_n(gradient, set_.n, 0.0);
    program_.value = dot(set_.n, gradient, program_.x);
    if (is_quadratic()) {
        const bool goes_on = hessian().multiply(program_.x, program_.hx);
        program_.value += 0.5 * dot(set_.n, program_.x, program_.hx);
        if (!goes_on) {
            // The caller's function may have left the product out.
            if (length(set_.n, program_.hx) == 0.0 && length(set_.n, program_.x) > 0.0) program_.value = expected;
            return stop();
        }
        axpy(set_.n, 1.0, program_.hx, gradient);
    }
    set_.enter_frame(Columns::all, gradient);
    if (!std::isfinite(program_.value)) end(Xel_Unbounded);
}

void ActiveSetMethod::start_quadratic_phase()
{
    if (!was_feasible_)
        limit_ = static_cast<Integer>(
            std::min<std::int64_t>(std::int64_t{options_.max_iter} + program_.iterations, INT32_MAX));
    was_feasible_ = record_.feasible = true;
    phase_ = Phase::quadratic;
    program_.value = unknown;
    evaluate();
    if (!abandoned_ && !hessian().form()) stop();
    lone_gradient_ = false;
    full_steps_ = 0;
    released_ = -1;
}

void ActiveSetMethod::measure()
{
    record_.grznrm = length(set_.nrz, program_.gq());
    gfnorm_ = length(set_.nactiv > 0 ? set_.nfree : set_.nz(), program_.gq());
    double terms = c_size_;
    if (is_quadratic()) {
        // Where H x vanishes, its rounding errors are those of terms that cancel.
        for (std::ptrdiff_t j = 0; j < set_.n; ++j) program_.work[j] = hessian().diagonal(j) * program_.x[j];
        terms += length(set_.n, program_.hx) + length(set_.n, program_.work);
    }
    terms_ = std::max(terms_, terms);
    size_ = std::max(size_beside_gradient(program_.value, set_.nactiv > 0 ? set_.dtmax : 0.0, terms_), gfnorm_);
    if (program_.numinf > 0) {
        // Rounding errors in the multipliers of violations would make endless pairs of changes.
        negligible_ = least_ = eps_09 * gfnorm_;
    } else {
        negligible_ = eps_08 * size_;
        least_ = options_.optim_tol * size_;
        if (is_quadratic() && has_only_errors()) {
            const double errors = length(set_.nz(), program_.gq());
            negligible_ = std::max(negligible_, errors);
            least_ = std::max(least_, errors);
        }
    }
    small_gradient_ = record_.grznrm <= negligible_;
    // A full step leaves no gradient: the next column of Z brings its only element, the last one.
    if (full_steps_ > 0) lone_gradient_ = small_gradient_;
}

// Whether all that the working set leaves of the gradient are the rounding errors of its terms: those of each variable,
// since their units may differ much. A term of H x is at most |H_jk x_k| <= sqrt(H_jj) sqrt(H_kk) |x_k|.
bool ActiveSetMethod::has_only_errors()
{
    double *const slopes = program_.p, *const errors = program_.work;
    double reach = 0.0;
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) {
        errors[j] = std::sqrt(hessian().diagonal(j));
        reach += errors[j] * std::fabs(program_.x[j]);
    }
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) {
        const double terms =
            std::fabs(program_.hx[j]) + errors[j] * reach + (program_.c != nullptr ? std::fabs(program_.c[j]) : 0.0);
        errors[j] = error_of_sum * terms;
    }
    if (!(length(set_.nz(), program_.gq()) <= length(set_.n, errors))) return false;
    std::fill_n(slopes, set_.n, 0.0);
    std::copy_n(program_.gq(), set_.nz(), slopes);
    set_.leave_frame(Columns::z, slopes);
    for (std::ptrdiff_t j = 0; j < set_.n; ++j)
        if (!(std::fabs(slopes[j]) <= errors[j])) return false;
    return true;
}

void ActiveSetMethod::report()
{
    trace_measures();
    if (!report_is_due_) return;
    log_.iteration(record_);
    record_.jdel = record_.jadd = 0;
    record_.alfa = 0.0;
}

void ActiveSetMethod::trace_measures() const
{
    const Trace& trace = monitor_.trace;
    if (is_quadratic())
        trace.line(1, "\ne04nfz:\n   unitgz = %s irefn = %1ld  grznrm = %9.2e  dinky = %9.2e\n",
                   word_for(lone_gradient_), full_steps_, record_.grznrm, negligible_);
    else trace.line(1, "\ne04mfz:\ngrznrm = %11.2e  dinky = %11.2e\n", record_.grznrm, negligible_);
}

// In the space of the steps. Two full steps on the same set should have led there; rounding errors keep the gradient
// up.
bool ActiveSetMethod::is_stationary() const
{
    constexpr int enough_full_steps = 2;
    if (!is_quadratic()) return small_gradient_;
    return (small_gradient_ && hessian().is_definite()) || full_steps_ >= enough_full_steps;
}

// Whether the curvature that a full step far away relied on is nothing beside the size of the Hessian. Products with
// vectors along which it vanishes don't tell this size; one with any other vector does.
bool ActiveSetMethod::has_no_curvature()
{
    constexpr double nothing = 1e-12;  // some ten thousand rounding errors, which an ill-conditioned factor leaves
    const bool is_far = pnorm_ * precision > options_.ftol;  // so that rounding errors of x exceed the tolerances
    if (full_steps_ == 0 || !is_far) return false;
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) program_.work[j] = std::sin(j + 1.0);
    if (!hessian().multiply(program_.work, program_.p)) return stop(), true;
    return -slope_ <= nothing * hessian().size() * pnorm_ * pnorm_;
}

// ---- Changes of the working set without a step ----

void ActiveSetMethod::release()
{
    estimate_multipliers(set_, program_.gq(), program_.rlam, program_.work);
    const Candidates candidates = judge_multipliers();
    if (program_.numinf == 0) record_.notopt = candidates.count;
    log_.multipliers(record_);

    if (!may_release(candidates)) return end(end_without_candidates(candidates));
    if (!has_room()) return end(Xel_Hess_Too_Big);
    release(candidates);
}

Candidates ActiveSetMethod::judge_multipliers() const
{
    const Trace& trace = monitor_.trace;
    // A multiplier of zero keeps a constraint out of a quadratic program's set: there may be negative curvature beyond.
    Candidates found({.least = is_quadratic() ? least_ : -least_,
                      .negligible = least_,
                      .weight = program_.numinf > 0 ? program_.ones : nullptr});
    found.look_at_constraints(set_, program_.constraints, program_.rlam);
    trace.line(1, "\n e04mfm:\n   jsmlst = %1ld  smllst = %11.2e     ksmlst (scaled) = %1ld\n", found.constraint + 1,
               found.smallest, found.place + 1);
    trace.line(1, "   jbigst = %1ld  biggst = %11.2e     kbigst (scaled) = %1ld\n", found.violable + 1, found.biggest,
               found.violable_place + 1);
    trace.line(1, "   jtiny = %1ld   tinyst = %11.2e\n\n", found.tiny + 1, found.tiniest);
    if (set_.nrz == set_.nz()) return found;
    found.look_at_columns(set_, program_.gq());
    // Columns count downwards.
    trace.line(1, "\n e04mfl:\n   jsmlst = %1ld   smllst = %9.2e\n",
               found.column >= 0 ? -found.column - 1 : found.constraint + 1, found.smallest);
    return found;
}

// On request, a constraint may even get violated when that makes up for itself; and where x was feasible before it was
// put back on its set: the tolerances allow for a feasible point then, though it may be on no set exactly.
bool ActiveSetMethod::may_release(const Candidates& candidates) const
{
    return !candidates.none() || ((options_.min_infeas || was_feasible_) && candidates.violable >= 0);
}

Xel_EndState ActiveSetMethod::end_without_candidates(const Candidates& candidates) const
{
    if (program_.numinf > 0) return Xel_Infeasible;
    const bool holds_temporarily = std::find(set_.state, set_.state + set_.n, state::temporary) != set_.state + set_.n;
    const bool is_unique = set_.nrz == set_.nz() && candidates.tiny < 0 && !holds_temporarily;
    return phase_ == Phase::linear && !is_unique ? Xel_Weakmin : Xel_Optimal;
}

void ActiveSetMethod::release(const Candidates& candidates)
{
    if (!take_out(candidates, program_.rlam, program_.numinf, set_, record_)) return abandon();
    stops_at_first_violated_ = stops_at_first_violated_ || candidates.none();
    const bool is_regular = record_.jdel > 0 && record_.isdel != state::temporary;
    released_ = is_regular ? record_.jdel - 1 : -1;
    released_from_ = record_.isdel;
    if (is_quadratic() && !hessian().take_column()) stop();
    full_steps_ = 0;
    report_is_due_ = false;
}

// ---- Steps ----

void ActiveSetMethod::step()
{
    if (program_.iterations >= limit_) return end(Xel_Too_Many_Iter);
    ++program_.iterations;
    report_is_due_ = true;
    choose_direction();
    const bool has_minimum = is_quadratic() && hessian().is_definite();
    const double longest = bounded_quotient(options_.inf_step, pnorm_), wanted = has_minimum ? 1.0 : longest;
    const NearestConstraint met = find_nearest_ahead(
        program_.constraints, set_, {program_.x, program_.ax, program_.p, program_.ap, pnorm_, program_.work},
        std::min(wanted, longest), program_.numinf > 0, stops_at_first_violated_, tolerances_.increment(),
        monitor_.trace);
    const bool is_full = has_minimum && met.longest >= 1.0;
    const double alfa = is_full ? 1.0 : met.step;
    if (!is_full && met.constraint < 0)
        monitor_.trace.line(1, "\n e04mfs\n   Unbounded step.\njhit = %1ld   alfa = %15.4e\n", 0, alfa);
    if (is_dead_point()) return end(Xel_Deadpoint);
    if (would_raise_objective(alfa)) return start_again();
    if (!is_full && (met.constraint < 0 || is_led_astray(alfa))) return end(end_without_limit());

    move(alfa);
    full_steps_ = is_full ? full_steps_ + 1 : 0;
    if (!is_full) {
        if (!add(met)) return;
        lone_gradient_ = false;
    }
    look_after_tolerances();
    evaluate();
}

void ActiveSetMethod::choose_direction()
{
    const Integer nrz = set_.nrz;
    double* const p = program_.p;
    std::fill_n(p, set_.n, 0.0);
    if (is_quadratic()) hessian().find_step(program_.gq(), lone_gradient_, p);
    else copy_scaled(nrz, -1.0, program_.gq(), p);
    slope_ = dot(nrz, p, program_.gq());
    pnorm_ = length(nrz, p);
    set_.leave_frame(Columns::z, p);
    program_.constraints.multiply(p, program_.ap);
    if (is_quadratic() && !hessian().is_definite()) move_into_feasible_side();

    const Trace& trace = monitor_.trace;
    const char* const routine = is_quadratic() ? "e04nfv" : "e04mfz";
    trace.vector(2, routine, "     d", set_.n, p);
    trace.vector(2, routine, "    Ad", set_.nclin, program_.ap);
    if (is_quadratic() && released_ >= 0)
        trace.line(1, "\ne04nfv:\n   delreg = TRUE  jdsave = %7ld  issave = %7ld   atd = %15.5e\n", released_ + 1,
                   released_from_, program_.constraints.value(released_, p, program_.ap));
}

// Without positive curvature both ways along p are alike, but for the slope, and for the constraint that has just been
// released: x isn't to come back to it.
void ActiveSetMethod::move_into_feasible_side()
{
    bool turns = slope_ > 0.0;
    if (small_gradient_ && released_ >= 0) {
        const double away = program_.constraints.value(released_, program_.p, program_.ap);
        turns = released_from_ == state::lower ? away < 0.0 : away > 0.0;
    }
    if (!turns) return;
    negate(set_.n, program_.p);
    negate(set_.nclin, program_.ap);
    slope_ = -slope_;
}

// The expected change of a quadratic program's objective. What counts as no curvature may be rounding errors, which a
// long step would blow up.
double ActiveSetMethod::expected_change(double alfa) const
{
    const double curvature = hessian().is_definite() ? -slope_ : hessian().is_singular() ? 0.0 : hessian().curvature();
    return alfa * (slope_ + 0.5 * alfa * curvature);
}

// Whether the step would raise the objective by more than rounding errors.
bool ActiveSetMethod::would_raise_objective(double alfa) const
{
    return is_quadratic() && !(expected_change(alfa) < eps_08 * (size_ + std::fabs(program_.value)));
}

Xel_EndState ActiveSetMethod::end_without_limit() const
{
    if (program_.numinf > 0) return Xel_Infeasible;
    return is_quadratic() && is_flat(cancelled) ? Xel_Deadpoint : Xel_Unbounded;
}

// Whether a quadratic program's objective stays the same along p for ever: what seems to lead down are the rounding
// errors of a gradient that vanishes.
bool ActiveSetMethod::is_flat(double part) const
{
    double terms_of_h = 0.0;
    for (std::ptrdiff_t j = 0; j < set_.n; ++j)
        terms_of_h += std::fabs(hessian().diagonal(j) * program_.x[j] * program_.p[j]);
    const auto cancels = [&](const double slopes[], double other_terms) {
        const SlopeAlong slope = slope_along(set_.n, slopes, program_.p, pnorm_);
        return std::fabs(slope.sum) <= part * (other_terms + slope.terms);
    };
    return hessian().is_singular() && cancels(program_.hx, terms_of_h) &&
           (program_.c == nullptr || cancels(program_.c, 0.0));
}

// Whether nothing but rounding errors leads as far as this step would go.
bool ActiveSetMethod::is_led_astray(double alfa) const
{
    const bool is_far = alfa * pnorm_ * std::sqrt(precision) > 1.0;
    return is_quadratic() && program_.numinf == 0 && is_far && is_flat(error_of_sum);
}

void ActiveSetMethod::move(double alfa)
{
    // In case that the Hessian's function ends the run before the objective is computed there.
    if (is_quadratic()) program_.value += expected_change(alfa);
    record_.alfa = alfa;
    axpy(set_.n, alfa, program_.p, program_.x);
    axpy(set_.nclin, alfa, program_.ap, program_.ax);
}

// False: the run is over, or starts again.
bool ActiveSetMethod::add(const NearestConstraint& met)
{
    const std::ptrdiff_t j = met.constraint;
    has_drifted_ = has_drifted_ || was_forced(met);
    if (is_quadratic()) hessian().prepare_for_loss();
    trace_addition(monitor_.trace, set_, j);
    const WorkingSet::Addition addition = add_met(met, program_.constraints, set_, record_, monitor_.warnings);
    if (addition.outcome == WorkingSet::Outcome::out_of_memory) abandon();
    if (addition.outcome == WorkingSet::Outcome::dependent) {
        trace_rejection(monitor_.trace, "e04nfr", "", set_, addition.size);
        start_again();
    }
    if (addition.outcome != WorkingSet::Outcome::done) return false;

    if (j < set_.n) program_.x[j] = program_.constraints.bound(j, set_.state[j]);
    if (is_quadratic() && !hessian().lose_column()) stop();
    return !abandoned_;
}

// ---- Tolerances and rounding errors ----

// Errors are looked for from time to time, and the growth of the tolerances is taken back. Where x is then put back on
// its set, that may violate other constraints.
void ActiveSetMethod::look_after_tolerances()
{
    tolerances_.grow();
    const bool strays = program_.iterations % options_.fcheck == 0 && has_strayed();
    const bool cycle_ends = tolerances_.cycle_ends(program_.iterations);
    if (cycle_ends) tolerances_.start_cycle(program_.iterations);
    if (!strays && !cycle_ends) return;
    place();
    if (phase_ != Phase::feasibility && !is_acceptable()) phase_ = Phase::feasibility;
}

bool ActiveSetMethod::has_strayed()
{
    const WorstError worst = find_worst_error(program_.constraints, set_.state, program_.x, program_.ax);
    monitor_.trace.line(1, "\n e04mfq\n  The maximum violation is %14.2e in constraint %1ld\n", worst.size,
                        worst.constraint + 1);
    if (worst.tolerable || program_.numinf > 0) return false;
    record_.refined_con = static_cast<Integer>(worst.constraint + 1);
    record_.refined_error = worst.size;
    return true;
}

// Whether the step to the constraint was the least one that the ratio test allows, or hardly more: it led past the
// bound, at the expense of tolerances.
bool ActiveSetMethod::was_forced(const NearestConstraint& met) const
{
    constexpr double hardly_more = 2.0;  // times the least change
    const std::ptrdiff_t j = met.constraint;
    const double speed = std::fabs(program_.constraints.value(j, program_.p, program_.ap));
    return record_.alfa * speed <= hardly_more * tolerances_.increment() * program_.constraints.measure(j);
}

void ActiveSetMethod::place()
{
    constexpr int passes = 2;  // the second one corrects the rounding errors of the first
    record_.misplaced =
        !place_on_set(set_, program_.constraints, passes, program_.x, program_.ax, program_.p, program_.work).satisfied;
    has_drifted_ = false;
    full_steps_ = 0;
    lone_gradient_ = false;
}

bool ActiveSetMethod::is_acceptable() const
{
    return find_worst_error(program_.constraints, set_.state, program_.x, program_.ax).tolerable;
}

// Something went wrong that a new look at everything may mend.
void ActiveSetMethod::start_again()
{
    if (++restarts_ > most_restarts) return end(lost());
    place();
    look_for_feasible_point();
}

void ActiveSetMethod::look_for_feasible_point()
{
    phase_ = Phase::feasibility;
    evaluate();
}

// ---- The end ----

// Growing tolerances let x stray from its working set: it is put back there. False: the search goes on, since x then
// violates a constraint or has another gradient, or since the violations that it seemed to end with are within ftol.
bool ActiveSetMethod::settle()
{
    if (end_ == Xel_Feasible) std::fill_n(program_.rlam, set_.n - set_.nz(), 0.0);
    else estimate_multipliers(set_, program_.gq(), program_.rlam, program_.work);
    if (program_.numinf > 0) return remains_infeasible();
    // Where x violates constraints each time that it is put back there, it stays.
    if (restarts_ >= most_restarts && is_acceptable()) return true;
    // x hardly moves, so that the gradient tells the change of a quadratic objective without another product with H.
    const auto along_gradient = [this] {
        return dot(set_.n, program_.hx, program_.x) +
               (program_.c != nullptr ? dot(set_.n, program_.c, program_.x) : 0.0);
    };
    const double before = is_quadratic() ? along_gradient() : 0.0;
    // The gradient of a quadratic program was that of another point then.
    const bool looks_again = is_quadratic() && has_drifted_ && restarts_ < most_restarts;
    place();
    if (phase_ == Phase::linear) program_.value = dot(set_.n, program_.c, program_.x);
    else if (is_quadratic()) program_.value += along_gradient() - before;
    if (!looks_again && is_acceptable()) return true;
    look_for_feasible_point();
    end_ = restarts_++ < most_restarts ? Xel_EndStateNotSet : Xel_Infeasible;
    return end_ == Xel_Infeasible;
}

// Whether the same constraints stay violated by more than ftol. Where one is satisfied, another may have taken its
// place.
bool ActiveSetMethod::remains_infeasible()
{
    const Integer before = program_.numinf;
    tolerances_.grow_fully();
    place();
    look_for_feasible_point();
    if (lasting_ >= before || ++restarts_ > most_restarts) return true;
    end_ = Xel_EndStateNotSet;
    return false;
}

// Rounding errors have won.
Xel_EndState ActiveSetMethod::lost() const
{
    if (program_.numinf > 0) return Xel_Infeasible;  // only the tolerances had made x feasible
    return is_quadratic() ? Xel_Deadpoint : Xel_Too_Many_Iter;
}

}  // namespace

Xel_EndState solve(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor)
{
    return ActiveSetMethod(program, options, monitor).run();
}

}  // namespace xel::optim
