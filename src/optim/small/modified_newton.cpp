#include "optim/small/modified_newton.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// The largest element of each row of a symmetric matrix, given by what is beneath its diagonal, row by row, and the
// diagonal.
void measure_rows(std::ptrdiff_t n, const double beneath[], const double diagonal[], double sizes[])
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        sizes[i] = std::fabs(diagonal[i]);
        for (std::ptrdiff_t j = 0; j < i; ++j) {
            const double size = std::fabs(*beneath++);
            sizes[i] = std::max(sizes[i], size);
            sizes[j] = std::max(sizes[j], size);
        }
    }
}

}  // namespace

ModifiedNewton::ModifiedNewton(GradientFunction& function, ScaledProblem& problem, Xel_SecondDerivatives hessian,
                               Xel_Optim_Options& options, const Monitor& monitor)
    : BoundedMinimiser(function, problem, options, monitor, 0),
      callers_hessian_(hessian),
      memory_(array(diagonal_, n_), array(lower_, n_ * (n_ - 1) / 2))
{
}

Integer ModifiedNewton::run()
{
    go_on(start());
    return finish();
}

ModifiedNewton::Next ModifiedNewton::start()
{
    problem_.fit(false);
    std::copy_n(problem_.x, n_, near_x_);
    free_.place(problem_.x);
    if (!evaluate_on_bounds(near_x_)) return stop();
    measure_start();
    // Second derivatives at a guess may lead far out, where a circle is hardly more than a line. So a step has to keep
    // their promise first, but for one from 0, which tells no distance.
    if (now_.x_norm > 0.0) now_.promised = INFINITY;
    if (free_.constants == n_) return Next::end;
    return free_.count == 0 ? Next::look_at_bounds : Next::iterate;
}

// ---- Iterations ----

ModifiedNewton::Next ModifiedNewton::iterate()
{
    code_ = XE_NOERROR;
    if (options_.iter >= options_.max_iter) return end(XW_TOO_MANY_ITER);

    // After a look at the bounds that changed nothing the direction is still good.
    if (!has_factor_ || released_ >= 0) {
        if (has_factor_) extend_factor();
        else if (!factorise()) return stop();
        find_direction();
        if (released_ >= 0) move_alone(released_);
        if (!is_definite() || !now_.had_room || is_far()) return search();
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
    const LineOutcome found = take_step(precision, is_definite());
    if (found.stopped()) return stop();
    if (!found && now_.had_room) {
        now_.unitless2 = free_.squared_products(problem_.g, problem_.x);
        converged_ = now_.is_settled(options_.optim_tol);
        // Rounding errors may leave a variable beside its bound, where no step has room: 1e-12 of it, or of 1 where the
        // step is longer, as where F is nearly linear.
        const double no_room = 1e-12 / std::max(1.0, now_.p_norm);
        if (!converged_ && free_.room(problem_.x, d_, no_room, precision) < no_room) {
            has_factor_ = false;
            return hold_blocked(no_room);
        }
        code_ = converged_ ? XE_NOERROR : XW_COND_MIN;
        return Next::look_at_bounds;
    }
    if (now_.was_cut && problem_.has_outgrown_units()) measure_start();
    has_factor_ = false;
    return hold_blocked(0.0);
}

// Holds all variables that have reached a bound, or would with a shorter step than that.
ModifiedNewton::Next ModifiedNewton::hold_blocked(double step)
{
    std::copy_n(problem_.x, n_, near_x_);
    if (free_.hold_blocked(problem_.x, d_, step) && !evaluate_on_bounds(near_x_)) {
        reports_end_ = false;
        return stop();
    }
    gather();
    return free_.count > 0 ? Next::iterate : Next::look_at_bounds;
}

// ---- The Hessian, and a direction ----

bool ModifiedNewton::factorise()
{
    if (!problem_.second_derivatives(callers_hessian_, problem_.x, problem_.g, lower_, diagonal_)) return false;
    hessian_.take(free_, whole_hessian());
    least_pivot_ = precision;
    weakest_pivot_ = hessian_.factorise(least_pivot_);
    has_factor_ = true;
    return true;
}

// Extends the factor by the variable that was released last.
void ModifiedNewton::extend_factor()
{
    whole_hessian().gather_row(free_, released_, z_);
    weakest_pivot_ = hessian_.extend(z_, diagonal_[released_], least_pivot_);
}

void ModifiedNewton::find_direction()
{
    gather();
    const bool has_slope = now_.gradient() / now_.size() >= negligible_gradient_length;
    double factor = -1.0;
    // Next to a saddle the gradient tells no way down.
    if (is_definite() || has_slope) {
        hessian_.solve(z_, p_);
        if (!is_definite()) shorten_step();
    } else {
        hessian_.find_descent(weakest_pivot_, p_);
        if (!(dot(free_.count, z_, p_) > 0.0)) factor = 1.0;
    }
    slope_ = factor * dot(free_.count, z_, p_);
    free_.scatter(factor, p_, d_);
}

// Where the other variables can replace each other, as a and c in a exp(-k t) + c at k = 0, the factor hardly lets k
// move when it has left its bound. It goes alone where that promises more, and enough to be seen: next to a saddle the
// factor's way gains by its bend.
void ModifiedNewton::move_alone(std::ptrdiff_t i)
{
    const double step = -problem_.g[i] / std::fabs(diagonal_[i]), slope = problem_.g[i] * step;
    const bool is_seen = std::isfinite(step) && std::fabs(step) >= precision && -slope > errors_of_value(now_.f);
    if (!is_seen || !(slope < slope_)) return;
    std::fill_n(p_, free_.count, 0.0);
    p_[free_.state[i] - 1] = step;
    free_.scatter(1.0, p_, d_);
    slope_ = slope;
}

// What makes one pivot of an indefinite Hessian positive changes those behind it, and along chains and grids that adds
// up to steps of any length. Raising the whole diagonal doesn't, each element by a part of the largest one in its row:
// units may differ much. More than n times that makes any Hessian definite.
void ModifiedNewton::shorten_step()
{
    constexpr double endless = 1e8;  // times what the least pivot explains; a limit of 1e4 would change ordinary fits
    constexpr double little = 1e-8;  // more hides the least curvatures of a long beam, which lead down
    constexpr double growth = 10.0;
    double* const sizes = near_g_;
    measure_rows(n_, lower_, diagonal_, sizes);
    // A step too long for its numbers is a NaN.
    const auto is_short = [&] {
        return extremes(free_.count, options_.hesd).smallest * norm(free_.count, p_) <= endless * now_.gradient();
    };
    bool is_indefinite = true;
    for (double raise = little; is_indefinite && raise <= growth * n_ && !is_short(); raise *= growth) {
        for (std::ptrdiff_t i = 0; i < n_; ++i) diagonal_[i] += raise * sizes[i];
        hessian_.take(free_, whole_hessian());
        least_pivot_ = precision;
        is_indefinite = hessian_.factorise(least_pivot_) != 0;
        gather();
        hessian_.solve(z_, p_);
    }
}

// ---- Held variables ----

ModifiedNewton::Next ModifiedNewton::look_at_bounds()
{
    if (!free_.some_are_held()) return Next::end;
    const bool settled = converged_ || free_.count == 0 || code_ == XW_COND_MIN;
    FreeSet::Doubtful doubtful;
    if (settled) doubtful = free_.find_doubtful(problem_.g, std::sqrt(precision));
    else doubtful.decisive = find_improving();
    if ((doubtful.decisive >= 0 || doubtful.marked) && !now_.releases_pay(n_)) {
        free_.clear_marks();
        doubtful = {};
    }
    released_ = doubtful.decisive;
    if (doubtful.marked) return explore_marked();
    if (released_ < 0) return settled ? Next::end : Next::iterate;
    free_.tolerance = 0.0;  // in a t^10 an a of 1e-10 is far from 0
    free_.release(released_);
    converged_ = false;
    return Next::iterate;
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
        const double value = free_.multiplier(i, problem_.g), change = change_along_direction(i),
                     margin = 2.0 * std::fabs(change);
        if (value > error || !(value + change < least) || !(value + margin < 0.0) || !(value + change + margin < 0.0))
            continue;
        least = value + change;
        found = i;
    }
    return free_.is_decisive(least, problem_.g, error) ? found : -1;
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
        else if (!factorise()) return stop();
    }
    free_.clear_marks();
    if (is_definite()) return end(XW_LAGRANGE_MULT_ZERO);
    hessian_.find_descent(weakest_pivot_, p_);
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
            near_x_[i] = problem_.x[i] + step * d_[i];
            inside = inside && near_x_[i] >= problem_.lower[i] && near_x_[i] <= problem_.upper[i];
        }
        if (inside && !function_.evaluate(near_x_, f, near_g_)) return stop();
        const bool lower =
            inside && f < now_.f - errors_of_value(now_.f) && (is_first || !(dot(n_, near_g_, d_) > 0.0));
        if (!lower && is_first) return end(XW_LAGRANGE_MULT_ZERO);
        if (!lower) break;
        now_.f = f;
        std::copy_n(near_x_, n_, problem_.x);
    }
    has_factor_ = false;
    return evaluate() ? Next::iterate : end(XE_USER_STOP);
}

}  // namespace xel::optim
