#include "optim/dense_qp/quadratic_program.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/growing_tolerances.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/multipliers.hpp"
#include "optim/dense_qp/placement.hpp"
#include "optim/dense_qp/program_log.hpp"
#include "optim/dense_qp/ratio_test.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/dense_qp/violations.hpp"
#include "optim/dense_qp/working_set_trace.hpp"

namespace xel::optim {
namespace {

constexpr int most_restarts = 10;
constexpr double unknown = std::numeric_limits<double>::quiet_NaN();

class ActiveSetMethod {
public:
    ActiveSetMethod(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor)
        : at_(program),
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
    Xel_EndState lost() const;
    void evaluate();
    void start_quadratic_phase();
    void measure();
    void trace_measures() const;
    bool is_stationary() const;
    Candidates judge_multipliers() const;

    void step();
    void choose_direction();
    void move_into_feasible_side();
    bool is_illusion(const NearestConstraint& met) const;
    bool is_flat() const;
    double expected_change(double alfa) const;
    bool is_worthwhile(double alfa);
    bool add(const NearestConstraint& met);
    void look_after_tolerances();
    void place();
    void restart();
    void look_for_feasible_point();
    bool is_acceptable() const;

    void release();
    void take_out(const Candidates& candidates, bool violates);
    Xel_EndState end_without_candidates(const Candidates& candidates) const;
    bool settle();

    // For want of memory, or since the Hessian's function asked for it.
    void abandon() { abandoned_ = true; }
    void stop() { abandoned_ = at_.stopped = true; }
    bool is_quadratic() const { return phase_ == Phase::quadratic; }
    ReducedHessian& hessian() { return *at_.hessian; }

    QuadraticProgram& at_;
    WorkingSet& set_;
    const Xel_Optim_Options& options_;
    const Monitor& monitor_;
    ProgramLog log_;
    StepRecord record_;
    GrowingTolerances tolerances_;

    Phase phase_ = Phase::feasibility;
    Xel_EndState end_ = Xel_EndStateNotSet;
    bool abandoned_ = false;
    Integer limit_;
    bool was_feasible_ = false, report_is_due_ = true, stops_at_first_violated_ = false;
    int restarts_ = 0;

    const double c_size_;                    // the length of c
    double terms_ = 0.0;                     // that of the gradient's terms, where they were largest
    double size_ = 1.0;                      // of the objective and its gradient,
    double negligible_ = 0.0, least_ = 0.0;  // and what counts as zero in the gradient and the multipliers
    bool small_gradient_ = false, lone_gradient_ = false;
    int full_steps_ = 0;  // in succession, to the minimum in the space of the steps
    double pnorm_ = 0.0, slope_ = 0.0;
    double drift_ = 0.0;            // how far tolerances have let x go astray since it was put on its set,
    double farthest_ = 0.0;         // and the longest x since then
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
    if (abandoned_) return Xel_EndStateNotSet;
    // After a feasible point there is no such end.
    return end_ == Xel_Infeasible && was_feasible_ ? lost() : end_;
}

// Rounding errors have won. Mostly x has gone so far by then that no constraint can be told any more.
Xel_EndState ActiveSetMethod::lost() const
{
    const bool is_far = length(set_.n, at_.x) * precision > options_.ftol;
    return is_far ? Xel_Unbounded : is_quadratic() ? Xel_Deadpoint : Xel_Too_Many_Iter;
}

void ActiveSetMethod::iterate()
{
    measure();
    trace_measures();
    if (report_is_due_) {
        log_.iteration(record_);
        record_.jdel = record_.jadd = 0;
        record_.alfa = 0.0;
    }
    if (end_ != Xel_EndStateNotSet) return;
    if (phase_ == Phase::feasibility && at_.numinf == 0) start_quadratic_phase();
    else if (is_stationary()) release();
    else step();
}

// ---- Where the point stands ----

void ActiveSetMethod::evaluate()
{
    const double expected = at_.value;
    double* const gradient = at_.gq();
    if (phase_ == Phase::feasibility) {
        set_.hessian = nullptr;
        const Violations found = find_violations(at_.constraints, at_.ones, at_.x, at_.ax, set_, gradient);
        at_.numinf = found.count;
        at_.value = found.sum;
        if (at_.numinf > 0 || !at_.is("LP")) return;
        was_feasible_ = true;
        phase_ = Phase::linear;
        std::copy_n(at_.cq(), set_.n, gradient);
    }
    at_.value = at_.c != nullptr ? dot(set_.n, at_.c, at_.x) : 0.0;
    if (is_quadratic()) {
        const bool goes_on = hessian().multiply(at_.x, at_.hx);
        at_.value += 0.5 * dot(set_.n, at_.x, at_.hx);
        if (!goes_on) {
            // It may have left the product out.
            if (length(set_.n, at_.hx) == 0.0 && length(set_.n, at_.x) > 0.0) at_.value = expected;
            return stop();
        }
        std::copy_n(at_.hx, set_.n, gradient);
        set_.enter_frame(Columns::all, gradient);
        if (at_.cq() != nullptr) axpy(set_.n, 1.0, at_.cq(), gradient);
    }
    if (!std::isfinite(at_.value)) end_ = Xel_Unbounded;
}

void ActiveSetMethod::start_quadratic_phase()
{
    if (at_.is("FP")) {
        end_ = Xel_Feasible;
        return;
    }
    if (!was_feasible_)
        limit_ =
            static_cast<Integer>(std::min<std::int64_t>(std::int64_t{options_.max_iter} + at_.iterations, INT32_MAX));
    was_feasible_ = record_.feasible = true;
    phase_ = Phase::quadratic;
    at_.value = unknown;
    evaluate();
    if (!abandoned_ && !hessian().form()) stop();
    lone_gradient_ = false;
    full_steps_ = 0;
    released_ = -1;
}

void ActiveSetMethod::measure()
{
    record_.grznrm = length(set_.nrz, at_.gq());
    const double gfnorm = length(set_.nactiv > 0 ? set_.nfree : set_.nz(), at_.gq());
    terms_ = std::max(terms_, c_size_ + (is_quadratic() ? length(set_.n, at_.hx) : 0.0));
    size_ = std::max(size_beside_gradient(at_.value, set_.nactiv > 0 ? set_.dtmax : 0.0, terms_), gfnorm);
    // Rounding errors in the multipliers of violations would make endless pairs of changes.
    negligible_ =
        at_.numinf > 0 ? eps_09 * gfnorm : eps_08 * size_ + (is_quadratic() ? drift_ * hessian().size() : 0.0);
    least_ = at_.numinf > 0 ? negligible_ : options_.optim_tol * size_;
    small_gradient_ = record_.grznrm <= negligible_;
    // A full step leaves no gradient: the next column of Z brings its only element, the last one.
    if (full_steps_ > 0) lone_gradient_ = small_gradient_;
    if (!std::isfinite(gfnorm)) end_ = at_.numinf > 0 ? Xel_Infeasible : Xel_Unbounded;
}

void ActiveSetMethod::trace_measures() const
{
    const Trace& trace = monitor_.trace;
    if (is_quadratic())
        trace.line(1, "\ne04nfz:\n   unitgz = %s irefn = %1ld  grznrm = %9.2e  dinky = %9.2e\n",
                   word_for(lone_gradient_), full_steps_, record_.grznrm, negligible_);
    else trace.line(1, "\ne04mfz:\ngrznrm = %11.2e  dinky = %11.2e\n", record_.grznrm, negligible_);
}

// In the space of the steps. Two full steps on the same set should have led there; rounding errors keep the gradient up.
bool ActiveSetMethod::is_stationary() const
{
    if (!is_quadratic()) return small_gradient_;
    return (small_gradient_ && at_.hessian->is_definite()) || full_steps_ >= 2;
}

// ---- Steps ----

void ActiveSetMethod::step()
{
    if (at_.iterations >= limit_) {
        end_ = Xel_Too_Many_Iter;
        return;
    }
    ++at_.iterations;
    report_is_due_ = true;
    choose_direction();
    const double longest = bounded_quotient(options_.inf_step, pnorm_);
    const NearestConstraint met =
        find_nearest_ahead(at_.constraints, set_.state, {at_.x, at_.ax, at_.p, at_.ap, pnorm_}, longest, at_.numinf > 0,
                           stops_at_first_violated_, tolerances_.increment(), monitor_.trace);
    const bool is_full = is_quadratic() && hessian().is_definite() && met.longest > 1.0;
    const bool is_bounded = is_full || (met.constraint >= 0 && !is_illusion(met));
    const double alfa = is_full ? 1.0 : met.step;
    if (is_quadratic() && !is_worthwhile(alfa)) return;
    if (!is_bounded) {
        end_ = at_.numinf > 0 ? Xel_Infeasible : is_quadratic() && is_flat() ? Xel_Deadpoint : Xel_Unbounded;
        return;
    }

    // In case that the Hessian's function ends the run before the objective is computed there.
    if (is_quadratic()) at_.value += expected_change(alfa);
    record_.alfa = alfa;
    axpy(set_.n, alfa, at_.p, at_.x);
    axpy(set_.nclin, alfa, at_.ap, at_.ax);
    full_steps_ = is_full ? full_steps_ + 1 : 0;
    if (!is_full && !add(met)) return;
    if (!is_full) lone_gradient_ = false;
    look_after_tolerances();
    evaluate();
}

// Whether a constraint that is nearly parallel to p is met only where the rounding errors of x exceed the tolerances.
bool ActiveSetMethod::is_illusion(const NearestConstraint& met) const
{
    const double speed = std::fabs(at_.constraints.value(met.constraint, at_.p, at_.ap));
    return at_.numinf == 0 && met.step * pnorm_ * precision > options_.ftol &&
           speed <= 1e-10 * pnorm_ * at_.constraints.length(met.constraint);
}

void ActiveSetMethod::choose_direction()
{
    const Integer nrz = set_.nrz;
    double* const p = at_.p;
    std::fill_n(p, set_.n, 0.0);
    if (is_quadratic()) hessian().find_step(at_.gq(), lone_gradient_, p);
    else copy_scaled(nrz, -1.0, at_.gq(), p);
    slope_ = dot(nrz, p, at_.gq());
    pnorm_ = length(nrz, p);
    set_.leave_frame(Columns::z, p);
    at_.constraints.multiply(p, at_.ap);
    if (is_quadratic() && !hessian().is_definite()) move_into_feasible_side();

    const Trace& trace = monitor_.trace;
    const char* const routine = is_quadratic() ? "e04nfv" : "e04mfz";
    trace.vector(2, routine, "     d", set_.n, p);
    trace.vector(2, routine, "    Ad", set_.nclin, at_.ap);
    if (is_quadratic() && released_ >= 0)
        trace.line(1, "\ne04nfv:\n   delreg = TRUE  jdsave = %7ld  issave = %7ld   atd = %15.5e\n", released_ + 1,
                   released_from_, at_.constraints.value(released_, p, at_.ap));
}

// Without positive curvature both ways along p are alike, but for the slope, and for the constraint that has just been
// released: x isn't to come back to it.
void ActiveSetMethod::move_into_feasible_side()
{
    bool turns = slope_ > 0.0;
    if (small_gradient_ && released_ >= 0) {
        const double away = at_.constraints.value(released_, at_.p, at_.ap);
        turns = released_from_ == state::lower ? away < 0.0 : away > 0.0;
    }
    if (!turns) return;
    negate(set_.n, at_.p);
    negate(set_.nclin, at_.ap);
    slope_ = -slope_;
}

// Whether a quadratic program's objective stays the same along p for ever: what seems to lead down are the rounding
// errors of a gradient that vanishes.
bool ActiveSetMethod::is_flat() const
{
    const auto cancels = [&](const double slopes[]) {
        double sum = 0.0, terms = 0.0;
        for (std::ptrdiff_t j = 0; j < set_.n; ++j) {
            sum += slopes[j] * at_.p[j];
            terms += std::fabs(slopes[j] * at_.p[j]);
        }
        return std::fabs(sum) <= cancelled * terms;
    };
    return at_.hessian->is_singular() && cancels(at_.hx) && (at_.c == nullptr || cancels(at_.c));
}

// Of a quadratic program's objective. What counts as no curvature may be rounding errors, which a long step would blow
// up.
double ActiveSetMethod::expected_change(double alfa) const
{
    const ReducedHessian& hessian = *at_.hessian;
    const double curvature = hessian.is_definite() ? -slope_ : hessian.is_singular() ? 0.0 : hessian.curvature();
    return alfa * (slope_ + 0.5 * alfa * curvature);
}

// Whether the objective can be expected to fall.
bool ActiveSetMethod::is_worthwhile(double alfa)
{
    if (small_gradient_ && at_.hessian->is_singular()) {
        end_ = Xel_Deadpoint;
        return false;
    }
    if (expected_change(alfa) < eps_08 * (size_ + std::fabs(at_.value))) return true;
    restart();
    return false;
}

// False: the run is over, or starts again.
bool ActiveSetMethod::add(const NearestConstraint& met)
{
    const std::ptrdiff_t j = met.constraint;
    const LinearConstraints& constraints = at_.constraints;
    const Integer state = constraints.bl[j] == constraints.bu[j] ? state::equality
                        : met.at_lower                           ? state::lower
                                                                 : state::upper;
    const double speed = std::fabs(constraints.value(j, at_.p, at_.ap));
    if (record_.alfa * speed <= 2.0 * tolerances_.increment() * constraints.measure(j)) drift_ += record_.alfa * pnorm_;
    if (j < set_.n) at_.x[j] = constraints.bound(j, state);
    if (is_quadratic()) hessian().prepare_for_loss();
    trace_addition(monitor_.trace, set_, j);
    const WorkingSet::Addition addition =
        j < set_.n ? set_.fix_variable(j) : set_.add_constraint(j - set_.n, out_of_range);
    if (addition.outcome == WorkingSet::Outcome::out_of_memory) abandon();
    if (addition.outcome == WorkingSet::Outcome::dependent) {
        trace_rejection(monitor_.trace, "e04nfr", "", set_, addition.size);
        restart();
    }
    if (addition.outcome != WorkingSet::Outcome::done) return false;

    set_.state[j] = state;
    record_.jadd = static_cast<Integer>(j + 1);
    if (set_.nactiv > 0 && addition.condition >= 1.0 / eps_09)
        monitor_.warnings.errnum(record_.jadd).error<XW_OVERFLOW_WARN>(record_.jadd);
    if (is_quadratic() && !hessian().lose_column()) stop();
    return !abandoned_;
}

// From time to time errors are looked for, and the growth of the tolerances is taken back; a way from afar leaves errors
// at once. Where x is then put back on its set, that may violate other constraints.
void ActiveSetMethod::look_after_tolerances()
{
    tolerances_.grow();
    bool is_off = false;
    if (at_.iterations % options_.fcheck == 0) {
        const WorstError worst = find_worst_error(at_.constraints, set_.state, at_.x, at_.ax);
        monitor_.trace.line(1, "\n e04mfq\n  The maximum violation is %14.2e in constraint %1ld\n", worst.size,
                            worst.constraint + 1);
        is_off = !worst.tolerable && at_.numinf == 0;
        if (is_off) {
            record_.refined_con = static_cast<Integer>(worst.constraint + 1);
            record_.refined_error = worst.size;
        }
    }
    const bool cycle_ends = tolerances_.cycle_ends(at_.iterations);
    if (cycle_ends) tolerances_.start_cycle(at_.iterations);
    const double xnorm = length(set_.n, at_.x);
    farthest_ = std::max(farthest_, xnorm);
    if (!is_off && !cycle_ends && !(farthest_ > far_away * (1.0 + xnorm))) return;
    place();
    if (phase_ != Phase::feasibility && !is_acceptable()) phase_ = Phase::feasibility;
}

void ActiveSetMethod::place()
{
    record_.misplaced = !place_on_set(set_, at_.constraints, 2, at_.x, at_.ax, at_.p, at_.work).satisfied;
    drift_ = 0.0;
    farthest_ = length(set_.n, at_.x);
    full_steps_ = 0;
    lone_gradient_ = false;
}

// Something went wrong that a new look at everything may mend.
void ActiveSetMethod::restart()
{
    if (++restarts_ > most_restarts) {
        end_ = lost();
        return;
    }
    place();
    look_for_feasible_point();
}

void ActiveSetMethod::look_for_feasible_point()
{
    phase_ = Phase::feasibility;
    evaluate();
}

bool ActiveSetMethod::is_acceptable() const
{
    return find_worst_error(at_.constraints, set_.state, at_.x, at_.ax).tolerable;
}

// ---- Changes of the working set without a step ----

void ActiveSetMethod::release()
{
    estimate_multipliers(set_, at_.gq(), at_.rlam, at_.work);
    const Candidates candidates = judge_multipliers();
    if (at_.numinf == 0) record_.notopt = candidates.count;
    log_.multipliers(record_);

    const bool violates = candidates.none() && options_.min_infeas && candidates.violable >= 0;
    if (candidates.none() && !violates) end_ = end_without_candidates(candidates);
    else if (is_quadratic() && set_.nrz + 1 > hessian().max_order) end_ = Xel_Hess_Too_Big;
    else take_out(candidates, violates);
}

Candidates ActiveSetMethod::judge_multipliers() const
{
    const Trace& trace = monitor_.trace;
    // A multiplier of zero keeps a constraint out of a quadratic program's set: there may be negative curvature beyond.
    Candidates found({.least = is_quadratic() ? least_ : -least_,
                      .negligible = least_,
                      .weight = at_.numinf > 0 ? at_.ones : nullptr});
    found.look_at_constraints(set_, at_.constraints, at_.rlam);
    trace.line(1, "\n e04mfm:\n   jsmlst = %1ld  smllst = %11.2e     ksmlst (scaled) = %1ld\n", found.constraint + 1,
               found.smallest, found.place + 1);
    trace.line(1, "   jbigst = %1ld  biggst = %11.2e     kbigst (scaled) = %1ld\n", found.violable + 1, found.biggest,
               found.violable_place + 1);
    trace.line(1, "   jtiny = %1ld   tinyst = %11.2e\n\n", found.tiny + 1, found.tiniest);
    if (set_.nrz == set_.nz()) return found;
    found.look_at_columns(set_, at_.gq());
    // Columns count downwards.
    trace.line(1, "\n e04mfl:\n   jsmlst = %1ld   smllst = %9.2e\n",
               found.column >= 0 ? -found.column - 1 : found.constraint + 1, found.smallest);
    return found;
}

Xel_EndState ActiveSetMethod::end_without_candidates(const Candidates& candidates) const
{
    if (at_.numinf > 0) return Xel_Infeasible;
    const bool holds_temporarily = std::find(set_.state, set_.state + set_.n, state::temporary) != set_.state + set_.n;
    const bool is_unique = set_.nrz == set_.nz() && candidates.tiny < 0 && !holds_temporarily;
    return phase_ == Phase::linear && !is_unique ? Xel_Weakmin : Xel_Optimal;
}

void ActiveSetMethod::take_out(const Candidates& candidates, bool violates)
{
    released_ = -1;
    if (candidates.column >= 0) {
        record_.jdel = -static_cast<Integer>(candidates.column + 1);
        record_.multiplier = at_.gq()[candidates.column];
        set_.extend_reduced_space(candidates.column);
    } else {
        const std::ptrdiff_t j = violates ? candidates.violable : candidates.constraint;
        const std::ptrdiff_t place = violates ? candidates.violable_place : candidates.place;
        record_.jdel = static_cast<Integer>(j + 1);
        record_.isdel = set_.state[j];
        record_.multiplier = at_.rlam[place];
        if (!set_.remove(place)) return abandon();
        set_.state[j] = state::free;
        if (record_.isdel != state::temporary) {
            released_ = j;
            released_from_ = record_.isdel;
        }
        if (violates) {
            const bool below = record_.multiplier > 0.0;
            set_.state[j] = below ? state::below : state::above;
            ++at_.numinf;
            stops_at_first_violated_ = true;
            add_normal(set_, j, below ? -1.0 : 1.0, at_.work);
        }
        set_.extend_reduced_space();
    }
    if (is_quadratic() && !hessian().take_column()) stop();
    full_steps_ = 0;
    report_is_due_ = false;
}

// ---- The end ----

// Growing tolerances let x stray from its working set: it is put back there, unless that would violate another
// constraint. False: x violates one in any case, and the search goes on.
bool ActiveSetMethod::settle()
{
    if (end_ == Xel_Feasible) std::fill_n(at_.rlam, set_.n - set_.nz(), 0.0);
    else estimate_multipliers(set_, at_.gq(), at_.rlam, at_.work);
    if (at_.numinf > 0) return true;
    if (is_quadratic() && drift_ > 0.0 && restarts_ < most_restarts) {
        // The gradient has to be looked at again, from there.
        ++restarts_;
        place();
        // Without curvature there is no way back to where the gradient is small.
        if (!hessian().is_definite() || !is_acceptable()) phase_ = Phase::feasibility;
        evaluate();
        end_ = std::isfinite(at_.value) ? Xel_EndStateNotSet : Xel_Unbounded;
        return false;
    }

    const Integer n = set_.n;
    double* const old = at_.hx;
    std::copy_n(at_.x, n, old);
    place();
    if (is_acceptable()) {
        for (std::ptrdiff_t j = 0; j < n; ++j) at_.work[j] = at_.x[j] - old[j];
        set_.enter_frame(Columns::all, at_.work);
        if (end_ != Xel_Feasible) at_.value += dot(n, at_.gq(), at_.work);
        return true;
    }
    std::copy_n(old, n, at_.x);
    at_.constraints.multiply(at_.x, at_.ax);
    if (is_acceptable()) return true;
    place();
    look_for_feasible_point();
    end_ = restarts_++ < most_restarts ? Xel_EndStateNotSet : Xel_Infeasible;
    return end_ == Xel_Infeasible;
}

}  // namespace

Xel_EndState solve(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor)
{
    return ActiveSetMethod(program, options, monitor).run();
}

}  // namespace xel::optim
