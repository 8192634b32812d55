#include "optim/small/modified_newton.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

ModifiedNewton::ModifiedNewton(ScaledProblem& problem, Xel_SecondDerivatives hessian, Xel_Optim_Options& options,
                               const Monitor& monitor)
    : hessian_(hessian),
      n_(problem.n),
      at_(problem),
      options_(options),
      monitor_(monitor),
      free_{n_, options.state, problem.lower, problem.upper},
      factor_(n_, options.hesl, options.hesd),
      memory_(array(z_, n_), array(p_, n_), array(d_, n_), array(diagonal_, n_), array(lower_, n_ * (n_ - 1) / 2),
              array(trial_x_, n_), array(trial_g_, n_), array(best_g_, n_))
{
}

Integer ModifiedNewton::run()
{
    for (Next next = start(); next != Next::end;) {
        switch (next) {
            case Next::iterate:
                next = iterate();
                break;
            case Next::search:
                next = search();
                break;
            case Next::look_at_bounds:
                next = look_at_bounds();
                break;
            case Next::look_again:
                next = look_again();
                break;
            case Next::end:
                break;
        }
    }
    if (code_ == XE_NOERROR && !std::isfinite(now_.f)) code_ = XW_COND_MIN;
    if (!stopped_on_bound_) report(true);
    at_.f = now_.f;
    at_.hand_back();
    at_.convert(factor_, free_, ScaledProblem::Way::to_caller, p_);
    return code_;
}

ModifiedNewton::Next ModifiedNewton::start()
{
    at_.fit(false);
    free_.place(at_.x);
    if (!evaluate()) return end(XE_USER_STOP);
    at_.f = now_.f;
    at_.fit(true);
    now_.old_f = now_.first_f = now_.f = at_.f;
    now_.x_norm = norm(n_, at_.x);
    if (free_.constants == n_) return end(XE_NOERROR);
    return free_.count == 0 ? Next::look_at_bounds : Next::iterate;
}

bool ModifiedNewton::evaluate()
{
    const bool go_on = at_.value_and_gradient(at_.x, now_.f, at_.g);
    options_.nf = at_.comm->nfun;
    now_.x_norm = norm(n_, at_.x);
    return go_on;
}

// ---- Iterations ----

ModifiedNewton::Next ModifiedNewton::iterate()
{
    code_ = XE_NOERROR;
    if (options_.iter >= options_.max_iter) return end(XW_TOO_MANY_ITER);

    // After a look at the bounds that changed nothing the direction is still good.
    if (!has_factor_ || released_ >= 0) {
        if (has_factor_) extend_factor();
        else if (!factorise()) return end(XE_USER_STOP);
        find_direction();
        if (!is_definite() || stood_still_ || is_far()) return search();
        if (free_.some_are_held()) return Next::look_at_bounds;
    }
    if (!now_.has_converged(options_.optim_tol)) return search();
    converged_ = true;
    return Next::look_at_bounds;
}

ModifiedNewton::Next ModifiedNewton::search()
{
    report(false);
    released_ = -1;
    now_.p_norm = norm(free_.count, p_);
    now_.callers_p_norm = at_.callers_length(d_);
    now_.old_f = now_.f;
    const double allowed = at_.most_steps(d_, now_.p_norm);
    const double longest = free_.room(at_.x, d_, allowed, precision);
    const DescentLine line{now_.f, slope_, now_.x_norm, now_.p_norm, now_.gradient(), true};
    const auto evaluate_at = [&](double step, double& f, double& slope) {
        for (std::ptrdiff_t i = 0; i < n_; ++i) trial_x_[i] = at_.x[i] + step * d_[i];
        const bool go_on = at_.value_and_gradient(trial_x_, f, trial_g_);
        slope = dot(n_, trial_g_, d_);
        return go_on;
    };
    const auto keep = [&] { std::copy_n(trial_g_, n_, best_g_); };
    const LineOutcome found = search_line<SlopeMinimiser>(line, line.limits(options_.linesearch_tol, longest),
                                                          std::min(1.0, longest), evaluate_at, keep);
    ++options_.iter;
    options_.nf = at_.comm->nfun;
    now_.has_searched = true;
    if (found.stopped()) return end(XE_USER_STOP);

    stood_still_ = longest == 0.0;
    now_.step = found ? found.step : 0.0;
    if (found) {
        now_.was_cut = found.step >= allowed;
        axpy(n_, found.step, d_, at_.x);
        std::copy_n(best_g_, n_, at_.g);
        now_.f = found.f;
        now_.x_norm = norm(n_, at_.x);
    } else if (!stood_still_) {
        now_.unitless2 = free_.squared_products(at_.g, at_.x);
        converged_ = now_.is_as_good(options_.optim_tol);
        code_ = converged_ ? XE_NOERROR : XW_COND_MIN;
        return Next::look_at_bounds;
    }
    has_factor_ = false;
    return hold_blocked();
}

// Holds all variables that have reached a bound.
ModifiedNewton::Next ModifiedNewton::hold_blocked()
{
    if (free_.hold_blocked(at_.x, d_) && !evaluate()) {
        stopped_on_bound_ = true;
        return end(XE_USER_STOP);
    }
    if (free_.count > 0) return Next::iterate;
    now_.gradient2 = 0.0;
    return Next::look_at_bounds;
}

// ---- The Hessian, and a direction ----

bool ModifiedNewton::factorise()
{
    if (!at_.second_derivatives(hessian_, at_.x, at_.g, lower_, diagonal_)) return false;
    factor_.take(free_, whole_hessian());
    least_pivot_ = precision;
    weakest_pivot_ = factor_.factorise(least_pivot_);
    has_factor_ = true;
    return true;
}

// Extends the factor by the variable that was released last.
void ModifiedNewton::extend_factor()
{
    whole_hessian().gather_row(free_, released_, z_);
    weakest_pivot_ = factor_.extend(z_, diagonal_[released_], least_pivot_);
}

void ModifiedNewton::find_direction()
{
    free_.gather(at_.g, z_);
    now_.gradient2 = dot(free_.count, z_, z_);
    now_.unitless2 = largest_double;
    const double size = now_.size(), hardly_any2 = std::sqrt(precision);
    // Next to a saddle the gradient tells no way down.
    const bool has_slope = now_.gradient2 > hardly_any2 * size * size;
    double factor = -1.0;
    if (is_definite() || has_slope) factor_.solve(z_, p_);
    else {
        factor_.find_descent(weakest_pivot_, p_);
        if (!(dot(free_.count, z_, p_) > 0.0)) factor = 1.0;
    }
    slope_ = factor * dot(free_.count, z_, p_);
    free_.scatter(factor, p_, d_);
}

// ---- Held variables ----

ModifiedNewton::Next ModifiedNewton::look_at_bounds()
{
    if (!free_.some_are_held()) return Next::look_again;
    const bool settled = converged_ || free_.count == 0 || code_ == XW_COND_MIN;
    FreeSet::Doubtful doubtful;
    if (settled) doubtful = free_.find_doubtful(at_.g, std::sqrt(precision));
    else doubtful.decisive = find_improving();
    if ((doubtful.decisive >= 0 || doubtful.marked) && !now_.releases_pay(n_)) {
        free_.clear_marks();
        doubtful = {};
    }
    released_ = doubtful.decisive;
    if (doubtful.marked) return explore_marked();
    if (released_ < 0) return settled ? Next::look_again : Next::iterate;
    free_.release(released_);
    converged_ = false;
    return Next::iterate;
}

// Where there is a lower point, the direction at hand is followed, small as the step may be.
ModifiedNewton::Next ModifiedNewton::look_again()
{
    if (code_ != XE_NOERROR) return Next::end;
    const auto value = [&](const double at[], double& f) { return at_.value(at, f, trial_g_); };
    const auto verdict =
        look_.judge({n_, at_.x, at_.g, &free_}, now_.f, now_.negligible_fall(options_.optim_tol), trial_x_, value);
    options_.nf = at_.comm->nfun;
    if (verdict != LastLook::Verdict::lower) return end(LastLook::code_of(verdict));
    converged_ = false;
    return Next::search;
}

// On the way, the multipliers count as the step to come will change them. Returns the held variable that should be
// free, or -1.
std::ptrdiff_t ModifiedNewton::find_improving() const
{
    const double error = std::sqrt(precision);
    double least = 0.0;
    std::ptrdiff_t found = -1;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        if (!free_.is_held(i)) continue;
        const double value = free_.multiplier(i, at_.g), change = change_along_direction(i),
                     margin = 2.0 * std::fabs(change);
        if (value > error || !(value + change < least) || !(value + margin < 0.0) || !(value + change + margin < 0.0))
            continue;
        least = value + change;
        found = i;
    }
    return free_.is_decisive(least, at_.g, error) ? found : -1;
}

double ModifiedNewton::change_along_direction(std::ptrdiff_t i) const
{
    const double sum = whole_hessian().multiply_row(free_, i, d_);
    return free_.state[i] == FreeSet::at_lower ? sum : -sum;
}

// At what looks like a solution, where some variables are held for no clear reason: frees them one after the other
// until the function curves downwards along some direction, and follows that.
ModifiedNewton::Next ModifiedNewton::explore_marked()
{
    weakest_pivot_ = 0;
    for (std::ptrdiff_t i = 0; i < n_ && is_definite(); ++i) {
        if (!free_.is_marked(i)) continue;
        released_ = i;
        free_.release(i);
        converged_ = false;
        if (has_factor_) extend_factor();
        else if (!factorise()) return end(XE_USER_STOP);
    }
    free_.clear_marks();
    if (is_definite()) return end(XW_LAGRANGE_MULT_ZERO);
    factor_.find_descent(weakest_pivot_, p_);
    free_.scatter(1.0, p_, d_);
    return descend();
}

ModifiedNewton::Next ModifiedNewton::descend()
{
    constexpr double growth = 9.0;  // of the step: from the first one to about 1 in four calls
    double step = eps_025;
    for (bool is_first = true;; is_first = false, step *= growth) {
        double f = 0.0;
        bool inside = true;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            trial_x_[i] = at_.x[i] + step * d_[i];
            inside = inside && trial_x_[i] >= at_.lower[i] && trial_x_[i] <= at_.upper[i];
        }
        if (inside && !at_.value_and_gradient(trial_x_, f, trial_g_)) return end(XE_USER_STOP);
        const bool lower =
            inside && f < now_.f - errors_of_value(now_.f) && (is_first || !(dot(n_, trial_g_, d_) > 0.0));
        if (!lower && is_first) return end(XW_LAGRANGE_MULT_ZERO);
        if (!lower) break;
        now_.f = f;
        std::copy_n(trial_x_, n_, at_.x);
    }
    has_factor_ = false;
    return evaluate() ? Next::iterate : end(XE_USER_STOP);
}

void ModifiedNewton::report(bool is_last)
{
    const bool definite = is_definite();
    report_bounded(at_,
                   {.free = free_, .now = now_, .condition = factor_.reported_condition(), .is_definite = &definite},
                   options_, monitor_, is_last);
}

}  // namespace xel::optim
