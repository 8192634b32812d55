#include "optim/small/bounded_quasi_newton.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/small/local_search.hpp"

namespace xel::optim {

BoundedQuasiNewton::BoundedQuasiNewton(BoundedFunction& function, ScaledProblem& problem, Xel_Optim_Options& options,
                                       const Monitor& monitor)
    : BoundedMinimiser(function, problem, options, monitor, problem.comm->nfun),
      memory_(array(old_z_, n_), array(half_, n_), array(work_, 4, n_))
{
}

Integer BoundedQuasiNewton::run(Xel_InitialState known)
{
    const Next next = start(known);
    reports_end_ = code_ == XE_NOERROR;  // else there is nothing to report
    go_on(next);
    // x may have moved since the gradient over the constant variables was found.
    const bool may_look = next != Next::end && code_ != XE_USER_STOP;
    if (may_look && free_.constants > 0 && !complete_gradient(Part::constant)) code_ = XE_USER_STOP;
    if (reports_end_ && hessian_.order > 0) {  // a later run may begin with these factors
        hessian_.bound = FreeHessian::bound_for(hessian_.order);
        hessian_.limit_condition();
    }
    return finish();
}

// ---- The start ----

BoundedQuasiNewton::Next BoundedQuasiNewton::start(Xel_InitialState known)
{
    const auto goes_on = [&] { return known == Xel_Init_All || known == Xel_Init_H_S; };
    const bool was_reached = problem_.is_reached;
    problem_.is_reached |= goes_on();
    problem_.fit(has_values);
    if (goes_on()) known = check_states(known);  // a number next to 0 may be far from its bound in these units
    // Where other data may have moved the minimum, slopes tell more than such a number.
    problem_.is_reached = was_reached || known == Xel_Init_All;
    std::copy_n(problem_.x, n_, near_x_);
    if (goes_on()) free_.bring_onto_bounds(problem_.x);
    else free_.place(problem_.x);

    if (!has_values) std::fill_n(problem_.g, n_, 0.0);
    // The values are those of another point if x had to be moved.
    has_values = has_values && std::equal(near_x_, near_x_ + n_, problem_.x);
    now_.f = problem_.f;
    if (!has_values) {
        if (!evaluate_on_bounds(near_x_) || !complete_gradient()) return stop();
        // Slopes tell the sizes of variables at bounds, too.
        if (free_.some_are_held() && !complete_gradient(Part::held)) return stop();
    }
    measure_start();
    if (free_.constants == n_) return Next::end;

    hessian_.order = free_.count;
    if (known == Xel_Init_F_G_H) hessian_.take(free_, {options_.hesl, options_.hesd});
    hessian_.bound = FreeHessian::bound_for(free_.count);
    const auto is_usable = [&] { return hessian_.condition(hessian_.bound).usable; };
    has_guessed_sizes_ = known == Xel_Init_None;
    if (has_guessed_sizes_) hessian_.become_identity();
    else {
        // A diagonal of the caller's has to be within the bound, in the caller's units or in these. Factors of an
        // earlier run were so in the units of that run: it is enough that they are positive. What the library has
        // estimated is sound. Where sound elements differ too much in these units, they are drawn together.
        const bool is_sound = known == Xel_Init_F_G_H ? options_.init_state == Xel_Init_None || is_usable()
                                                      : std::all_of(options_.hesd, options_.hesd + hessian_.order,
                                                                    [](double d) { return d > 0.0; });
        problem_.convert(hessian_, free_, ScaledProblem::Way::from_caller, work_);
        if (!is_sound && !is_usable()) return end(XE_HESD);
        if (!is_usable()) hessian_.limit_condition();
    }
    gather();
    return now_.is_steep() ? Next::iterate : Next::look_at_bounds;
}

// What a run can go on from, if the states of an earlier one suit the point.
Xel_InitialState BoundedQuasiNewton::check_states(Xel_InitialState known)
{
    const FreeSet::Fit fit = free_.check(problem_.x, work_);
    if (fit == FreeSet::Fit::good) return known;
    has_values = has_values && fit == FreeSet::Fit::frees_constants;
    return Xel_Init_None;
}

// These two return false when the caller's function asks for an end.
bool BoundedQuasiNewton::complete_gradient(Part part)
{
    return function_.complete_gradient(part, free_, problem_.x, now_.f, problem_.g);
}
bool BoundedQuasiNewton::complete_gradient()
{
    if (free_.count > 0 && !complete_gradient(Part::free)) return false;
    gather();
    return true;
}

// ---- Iterations ----

BoundedQuasiNewton::Next BoundedQuasiNewton::iterate()
{
    if (options_.iter >= options_.max_iter) return end(XW_TOO_MANY_ITER);
    hessian_.solve(z_, p_, half_);
    slope_ = -dot(free_.count, z_, p_);
    free_.scatter(-1.0, p_, d_);
    report(false);
    searched_locally_ = false;

    constexpr double negligible = precision * precision;
    const Integer free_before = free_.count;
    if (!hold_blocked(1, negligible)) return Next::end;
    if (free_.count < free_before) {
        function_.note_hold();
        gather();
        return free_.count > 0 ? Next::iterate : Next::look_at_bounds;
    }
    const LineOutcome found = take_step(negligible, problem_.bends_upwards && !now_.has_searched);
    if (found.stopped()) return stop();
    return found ? accept() : recover();
}

// Holds free variables that p moves and that are at the bound in their way, so many at most. The Hessian loses its last
// ones with the least work. False when the run ends here.
bool BoundedQuasiNewton::hold_blocked(std::ptrdiff_t most, double negligible)
{
    bool moved = false, in_range = true;
    std::copy_n(problem_.x, n_, near_x_);
    for (std::ptrdiff_t i = n_; i-- > 0 && most > 0 && in_range;) {
        if (!free_.is_free(i) || std::fabs(d_[i]) < negligible || !free_.is_blocked(i, problem_.x, d_)) continue;
        const FreeSet::Held held = free_.hold(i, problem_.x, d_);
        moved |= held.moved;
        in_range = hessian_.remove(held.place, work_);
        for (double* const v : {p_, old_z_}) std::copy(v + held.place, v + free_.count + 1, v + held.place - 1);
        --most;
    }
    if (moved && !evaluate_on_bounds(near_x_)) code_ = XE_USER_STOP;
    else if (!in_range) code_ = XE_CHOLESKY_OVERFLOW;
    else return true;
    return false;
}

// Goes on after a search without success: with a better gradient, or with a direction nearer to that of steepest
// descent.
BoundedQuasiNewton::Next BoundedQuasiNewton::recover()
{
    if (function_.refine()) return complete_gradient() ? Next::iterate : stop();
    now_.unitless2 = free_.squared_products(problem_.g, problem_.x);
    if (now_.is_settled(options_.optim_tol)) return Next::look_at_bounds;
    if (problem_.has_outgrown_units()) return begin_anew();
    constexpr double narrow = 100.0;  // from there on it isn't worth the evaluations
    const bool has_slope = now_.gradient() / now_.size() >= negligible_gradient_length;
    if (hessian_.bound > 1.0) {
        if (hessian_.bound >= narrow && has_slope) hessian_.draw_together();
        else hessian_.become_identity();
        return Next::iterate;
    }
    hessian_.bound = FreeHessian::bound_for(free_.count);
    code_ = XW_COND_MIN;
    return free_.some_are_held() ? Next::look_at_bounds : search_locally();
}

// From here, in units that suit x as it is now.
BoundedQuasiNewton::Next BoundedQuasiNewton::begin_anew()
{
    problem_.f = now_.f;
    const bool goes_on = function_.begin_anew();
    now_ = {};
    now_.f = problem_.f;
    look_ = {};
    has_values = true;
    return goes_on ? start(Xel_Init_None) : stop();
}

BoundedQuasiNewton::Next BoundedQuasiNewton::accept()
{
    code_ = XE_NOERROR;
    function_.note_step(now_.step * now_.p_norm);
    hessian_.bound = FreeHessian::bound_for(free_.count);
    std::copy_n(z_, free_.count, old_z_);
    const Integer free_before = free_.count;
    if (!hold_blocked(n_)) return Next::end;
    if (free_.count < free_before) hessian_.multiply_halfway(p_, half_);
    if (!complete_gradient()) return stop();
    if (function_.needs_new_start(now_)) return begin_anew();
    const bool was_reached = problem_.is_reached;
    if (now_.was_cut && problem_.has_outgrown_units()) {
        if (problem_.longest_is_callers) problem_.is_reached = was_reached;  // such a limit ends steps anywhere
        return begin_anew();
    }
    double* const change = work_ + 3 * n_;
    for (std::ptrdiff_t j = 0; j < free_.count; ++j) change[j] = z_[j] - old_z_[j];
    // p_ points uphill.
    const double gained = -now_.step * dot(free_.count, change, p_);
    follow_flattening(gained);
    if (!hessian_.learn(change, gained, half_, work_)) return end(XE_CHOLESKY_OVERFLOW);
    // Others may follow to their bounds, and then no slope shows any more that the first should have left again.
    return free_.count == free_before && now_.is_steep() && now_.falls_fast() ? Next::iterate : Next::look_at_bounds;
}

// Where F flattens, as a sum of fourth powers does, H is too large for all variables, but learns so along one direction
// at a time. After several steps in a row that tell the same, all of it shrinks: by the root of the ratio, as F may not
// flatten everywhere. Single steps tell too little: in narrow valleys that are all alike, H would forget what holds for
// each. An H that began with the second derivatives of each variable does better without, as for sums of squares.
void BoundedQuasiNewton::follow_flattening(double gained)
{
    constexpr Integer many_variables = 20, many_steps = 4;
    const double told = now_.step * now_.step * hessian_.curvature(half_);
    const bool is_flatter = !hessian_.is_identity() && gained > 0.0 && gained < told;
    flatter_steps_ = is_flatter ? flatter_steps_ + 1 : 0;
    if (has_guessed_sizes_ && free_.count >= many_variables && flatter_steps_ >= many_steps)
        hessian_.scale(std::sqrt(gained / told));
}

// ---- Where it may end ----

BoundedQuasiNewton::Next BoundedQuasiNewton::look_at_bounds()
{
    const bool failed = code_ == XW_COND_MIN;
    FreeSet::Doubtful doubtful;
    if (free_.some_are_held()) {
        if (!complete_gradient(Part::held)) return stop();
        doubtful = free_.find_doubtful(problem_.g, function_.multiplier_error());
    }
    const bool is_settled = failed || free_.count == 0 || now_.has_converged(options_.optim_tol);
    if (doubtful.decisive >= 0 && now_.releases_pay(n_)) return release(doubtful.decisive);
    if (is_settled && doubtful.marked) return explore_marked();
    free_.clear_marks();
    if (!is_settled) return Next::iterate;
    const bool searches = failed || options_.local_search;
    return free_.count > 0 && searches && !searched_locally_ ? search_locally() : look_again();
}

BoundedQuasiNewton::Next BoundedQuasiNewton::release(std::ptrdiff_t i)
{
    free_.release(i);
    hessian_.append();
    gather();
    return Next::iterate;
}

// Moves variables that are held for no clear reason a little way off their bounds, one after the other.
BoundedQuasiNewton::Next BoundedQuasiNewton::explore_marked()
{
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        if (!free_.is_marked(i)) continue;
        const double x_i = problem_.x[i],
                     distance = std::min(eps_025 * size_from_one(x_i), problem_.upper[i] - problem_.lower[i]);
        problem_.x[i] += free_.state[i] == FreeSet::at_lower + FreeSet::mark ? distance : -distance;
        double f = 0.0;
        const bool go_on = function_.value(problem_.x, f);
        if (go_on && f < now_.f - errors_of_value(now_.f)) {
            free_.clear_marks();
            release(i);
            return evaluate() && complete_gradient() ? Next::iterate : stop();
        }
        problem_.x[i] = x_i;
        if (!go_on) return stop();
    }
    free_.clear_marks();
    return look_again();
}

BoundedQuasiNewton::Next BoundedQuasiNewton::search_locally()
{
    report(false);
    LocalSearch search{function_, free_, problem_, now_.f, problem_.own_estimate(options_.f_est), near_x_, near_g_, d_};
    switch (search.run()) {
        case LocalSearch::Ending::lower:
            break;
        case LocalSearch::Ending::none_lower:
            return look_again();
        case LocalSearch::Ending::no_change:
            return end(XW_LOCAL_SEARCH);
        case LocalSearch::Ending::stopped:
            return stop();
    }
    searched_locally_ = true;
    code_ = XE_NOERROR;
    now_.old_f = now_.f;
    now_.step = search.step;
    now_.p_norm = norm(n_, d_);
    now_.callers_p_norm = problem_.callers_length(d_);
    std::copy_n(near_x_, n_, problem_.x);
    if (!evaluate()) return stop();
    const Integer free_before = free_.count;
    if (!hold_blocked(n_)) return Next::end;
    if (!complete_gradient()) return stop();
    if (!now_.is_settled(options_.optim_tol)) return Next::iterate;
    return free_.count == free_before ? look_again() : Next::look_at_bounds;
}

// The first time that there is a lower point, H begins anew with what the look tells about it.
BoundedQuasiNewton::Next BoundedQuasiNewton::look_again()
{
    if (code_ != XE_NOERROR) return Next::end;
    const auto value = [&](const double at[], double& there) { return function_.value(at, there); };
    const auto verdict = look_.judge({n_, problem_.x, problem_.g, &free_}, now_.f,
                                     now_.negligible_fall(options_.optim_tol), near_x_, value);
    if (verdict != LastLook::Verdict::lower) return end(LastLook::code_of(verdict));
    if (look_.has_found_first()) {
        free_.gather(near_x_, p_);
        hessian_.become_diagonal(p_);
    }
    return Next::iterate;
}

}  // namespace xel::optim
