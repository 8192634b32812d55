#include "ode/rk_control.hpp"

#include "ode/rk_assessment.hpp"
#include "ode/rk_step.hpp"
#include "ode/rk_stiffness.hpp"

namespace xel::ode {
namespace {

constexpr Integer evaluations_per_call = 5000;
constexpr Integer stops_at_tend = 100;  // so many, and a third of all steps, are too many
constexpr double jump = 100.0;          // of the error from one step to the next, by which no trend can be told

class OneStep {
public:
    OneStep(System& f, Xel_RK_State& s) : f_(f), s_(s), now_(s.progress), constants_(s.constants), at_(s) {}
    RkOutcome run();

private:
    void start();
    void fit_to_range();
    bool stops_too_often();
    RkOutcome look_at_cost();
    double try_once(double shortest);
    bool is_finite() const;
    bool has_slopes() const;
    void shorten(double error);
    bool accept(double error);
    void move_on(double error, double growth);
    void take_back();
    RkOutcome assess();

    System& f_;
    Xel_RK_State& s_;       // the caller's record
    Xel_RK_Progress& now_;  // the record's progress
    const Xel_RK_Constants& constants_;
    const RkVectors at_;  // the record's vectors
    bool failed_before_ = false;
    bool may_enlarge_ = false;  // the first step, until an attempt fails
};

RkOutcome OneStep::run()
{
    if (now_.first) start();
    else if (now_.last) return {RkEnding::refused};

    for (;;) {
        fit_to_range();
        const double shortest = smallest_step(s_, now_.t, now_.t + now_.h);
        if (!(std::fabs(now_.h) >= shortest)) return {RkEnding::tiny_step};
        if (stops_too_often()) return {RkEnding::many_stops};
        if (!failed_before_) {
            const RkOutcome outcome = look_at_cost();
            if (outcome.failed()) return outcome;
        }

        const double error = try_once(shortest);
        if (!(error <= s_.problem.tol) || !is_finite()) {
            shorten(error);
            failed_before_ = true;
        } else if (accept(error)) {
            if (has_slopes()) return s_.assessment.errass_on ? assess() : RkOutcome();
            take_back();
            shorten(error);
            failed_before_ = true;
        }
    }
}

void OneStep::start()
{
    s_.check_eff = FALSE;
    s_.n_tend_hits = 0;
    s_.n_fail_recent = 0;
    const std::ptrdiff_t n = s_.problem.neq;
    f_(s_.problem.neq, now_.t, at_.y, at_.yp);
    count(now_.n_evals);
    if (s_.assessment.errass_on) {
        const RkSecondary second(s_);
        std::copy_n(at_.y, n, second.y);
        std::copy_n(at_.yp, n, second.yp);
    }
    for (std::ptrdiff_t k = 0; k < n; ++k) at_.weights[k] = std::max(std::fabs(at_.y[k]), at_.thres[k]);

    s_.init_phase = s_.problem.hinit == 0.0;
    may_enlarge_ = true;
    if (!s_.init_phase) return;
    const double slope =
        largest_of(n, [&](std::ptrdiff_t k) { return at_.y[k] != 0.0 ? at_.yp[k] / at_.weights[k] : 0.0; });
    const double change = std::pow(s_.problem.tol, constants_.err_expon);
    double h = std::fabs(now_.h);
    if (h * slope > change) h = change / slope;
    now_.h = s_.problem.dir * std::max(h, smallest_step(s_, s_.problem.tstart, s_.problem.tend));
}

// Chooses the step so that the last one ends at tend, and the one before it is no longer than that.
void OneStep::fit_to_range()
{
    const double dir = s_.problem.dir, rest = s_.problem.tend - now_.t;
    now_.h = std::copysign(now_.h, dir);
    now_.last = (now_.t + now_.h - s_.problem.tend) * dir >= 0.0;
    if (now_.last) now_.h = rest;
    else if ((now_.t + 2.0 * now_.h - s_.problem.tend) * dir >= 0.0) now_.h = 0.5 * rest;
}

// Whether steps that are cut short by points of output make up too much of the cost.
bool OneStep::stops_too_often()
{
    if (!s_.check_eff) return false;
    ++s_.n_tend_hits;
    if (s_.n_tend_hits < stops_at_tend || s_.n_tend_hits < now_.n_ok / 3) return false;
    s_.n_tend_hits = 0;
    return true;
}

RkOutcome OneStep::look_at_cost()
{
    if (now_.n_evals > evaluations_per_call) {
        const Integer spent = now_.n_evals;
        count(now_.n_evals_saved, spent);
        now_.n_evals = 0;
        return {RkEnding::many_evaluations, spent};
    }
    const double ratio = cost_if_stiff(f_, s_, s_.h_avg, s_.n_fail_recent, evaluations_per_call, at_);
    if (ratio > 0.0) return {RkEnding::stiff, 0, ratio};
    return {};
}

double OneStep::try_once(double shortest)
{
    const RkMainStep main{at_.weights, shortest, at_.thres, &s_.init_phase};
    return try_step(f_, s_, now_.t, {at_.y, at_.yp, at_.stages, at_.weights, at_.scratch, at_.error}, s_.problem.tol,
                    now_.h, &main);
}

// Whether the new solution is finite: an infinite one has a weight that makes every error look small.
bool OneStep::is_finite() const
{
    return std::isfinite(largest_of(s_.problem.neq, [&](std::ptrdiff_t k) { return at_.scratch[k]; }));
}

// Whether the slopes at the new point are numbers, which not every pair has seen before. Infinite slopes may be right
// at the end of the range.
bool OneStep::has_slopes() const
{
    return std::none_of(at_.yp, at_.yp + s_.problem.neq, [](double slope) { return std::isnan(slope); });
}

void OneStep::shorten(double error)
{
    double factor = constants_.ratio_inv;
    // The length that the error promises counts once; after another failure it has proved wrong.
    if (now_.first) {
        may_enlarge_ = false;
    } else {
        count(now_.n_failed);
        count(s_.n_fail_recent);
        const double promising = constants_.safety * std::pow(s_.problem.tol / error, constants_.err_expon);
        if (!failed_before_ && promising > factor && promising < 1.0) factor = promising;
    }
    now_.h *= factor;
}

// Chooses the next step. False when the first step turns out to be far too small; then that step is taken again.
bool OneStep::accept(double error)
{
    const double exponent = constants_.err_expon;
    double alpha = std::pow(error / s_.problem.tol, exponent);
    if (!now_.first) {
        // The trend of the error continues, unless it jumped.
        const double trend = std::pow(error / s_.err_old, exponent) * (now_.hold / now_.h);
        const bool has_jumped = !(trend < jump && trend > 1.0 / jump);
        if (!has_jumped) alpha *= trend;
    }
    double growth = constants_.ratio_cube;
    if (constants_.safety < alpha * growth) growth = constants_.safety / alpha;

    if (now_.first) {
        s_.init_phase = FALSE;
        may_enlarge_ = may_enlarge_ && !now_.last && growth > constants_.ratio_sq;
        if (may_enlarge_) {
            now_.h *= growth;
            return false;
        }
    }
    move_on(error, std::clamp(growth, constants_.ratio_inv, failed_before_ ? 1.0 : constants_.ratio));
    return true;
}

void OneStep::move_on(double error, double growth)
{
    now_.hold = now_.h;
    now_.h *= growth;
    s_.h_avg = now_.first ? now_.hold : 0.9 * s_.h_avg + 0.1 * now_.hold;  // the mean over the last ten steps or so
    s_.err_old = error;
    now_.first = FALSE;
    now_.told = now_.t;
    now_.t = now_.last ? s_.problem.tend : now_.t + now_.hold;
    count(now_.n_ok);

    const std::ptrdiff_t n = s_.problem.neq;
    std::copy_n(at_.y, n, at_.y_old);
    std::copy_n(at_.scratch, n, at_.y);
    std::copy_n(at_.yp, n, at_.scratch);
    if (constants_.fsal) {
        std::copy_n(at_.stages + (constants_.last_slot - 1) * n, n, at_.yp);
    } else {
        f_(s_.problem.neq, now_.t, at_.y, at_.yp);
        count(now_.n_evals);
    }
}

void OneStep::take_back()
{
    --now_.n_ok;
    now_.last = FALSE;
    now_.t = now_.told;
    now_.h = now_.hold;
    std::copy_n(at_.y_old, s_.problem.neq, at_.y);
    std::copy_n(at_.scratch, s_.problem.neq, at_.yp);
}

// A step whose true error is in doubt does not count.
RkOutcome OneStep::assess()
{
    if (assess_step(f_, s_, at_.y, s_.problem.tol, at_.weights, RkSecondary(s_))) return {};
    take_back();
    return {RkEnding::no_assessment};
}

}  // namespace

RkOutcome take_step(System f, Xel_RK_State& s, double* t, double y[], double yp[])
{
    const RkOutcome outcome = OneStep(f, s).run();
    if (outcome.ending != RkEnding::refused) {
        const RkVectors at(s);
        *t = s.progress.t;
        s.progress.last = s.check_eff = s.progress.t == s.problem.tend;
        std::copy_n(at.y, s.problem.neq, y);
        std::copy_n(at.yp, s.problem.neq, yp);
        if (!outcome.failed()) call_of(s, RkFunction::interpolant) = call::outdated;
    }
    update_statistics(s);
    call_of(s, RkFunction::one_step) = outcome.severity();
    return outcome;
}

}  // namespace xel::ode
