/*
 * Drives a solver from stage to stage and does the work its stages share. A derived class supplies
 * the stages: they set slope_, p_ and d_, call take_step, and read from now_ how far it went and
 * how F fell. measure_start has to come before the first step, since it gives now_ its reference
 * values. Whatever way the run ends, finish settles the code, reports, and converts the factors.
 */
#include "optim/small/bounded_minimiser.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {

// vectors_ is declared after the pointers it sets: the other way round, their nullptr initialisers
// would run later and wipe them out.
BoundedMinimiser::BoundedMinimiser(BoundedFunction& function, ScaledProblem& problem, Xel_Optim_Options& options,
                                   const Monitor& monitor, Integer earlier_calls)
    : n_(problem.n),
      function_(function),
      problem_(problem),
      options_(options),
      free_{n_, options.state, problem.lower, problem.upper},
      hessian_(n_, options.hesl, options.hesd),
      monitor_(monitor),
      earlier_calls_(earlier_calls),
      vectors_(array(z_, n_), array(p_, n_), array(d_, n_), array(near_x_, n_), array(near_g_, n_))
{
}

void BoundedMinimiser::go_on(Next next)
{
    while (next != Next::end) next = next == Next::iterate ? iterate() : look_at_bounds();
}

Integer BoundedMinimiser::finish()
{
    if (code_ == XE_NOERROR && !(free_.all_held_are_on_bounds(problem_.x) && is_defined())) code_ = XW_COND_MIN;
    report(true);
    // The report reads hessian_, so the factors change units only after it.
    problem_.convert(hessian_, free_, ScaledProblem::Way::to_caller, p_);
    return code_;
}

bool BoundedMinimiser::evaluate()
{
    now_.x_norm = norm(n_, problem_.x);
    return function_.evaluate(problem_.x, now_.f, problem_.g);
}

bool BoundedMinimiser::evaluate_on_bounds(const double from[])
{
    if (!evaluate()) return false;
    // Where nothing was moved there is no other point to go back to, so an undefined F passes here
    // and is left to finish.
    if (is_defined() || std::equal(from, from + n_, problem_.x)) return true;
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        problem_.x[i] = std::max(problem_.lower[i], std::min(from[i], problem_.upper[i]));
    return evaluate();
}

bool BoundedMinimiser::is_defined() const
{
    bool is = std::isfinite(now_.f);
    // NaN fails this comparison too, so a multiplier without a value counts like one of minus
    // infinity.
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        is &= free_.state[i] == FreeSet::constant || free_.multiplier(i, problem_.g) > -INFINITY;
    return is;
}

void BoundedMinimiser::measure_start()
{
    // fit works with F as well, so the value goes in before and is read back after. With old_f
    // equal to f, falls_fast stays false until a step is taken.
    problem_.f = now_.f;
    problem_.fit(true);
    now_.first_f = now_.old_f = now_.f = problem_.f;
    now_.x_norm = norm(n_, problem_.x);
}

void BoundedMinimiser::gather()
{
    free_.gather(problem_.g, z_);
    now_.gradient2 = dot(free_.count, z_, z_);
    // steepness2 takes the smaller of the two, so gradient2 alone decides until the products are
    // found for this gradient.
    now_.unitless2 = largest_double;
}

LineOutcome BoundedMinimiser::take_step(double negligible, bool bends_upwards)
{
    // A parabola with its lowest point at step 1 falls by half the slope: -8 promises 4. Infinity
    // isn't believed, neither now nor, once kept in now_, at the next step.
    const double promised = bends_upwards ? -0.5 * slope_ : INFINITY;
    // Has to come before promised and old_f are overwritten: may_believe also judges by them how
    // the last step turned out.
    const bool is_sure = now_.may_believe(promised, free_.count);
    now_.promised = promised;
    now_.old_f = now_.f;
    now_.p_norm = norm(free_.count, p_);
    now_.callers_p_norm = problem_.callers_length(d_);
    const double allowed = problem_.most_steps(d_, now_.p_norm);
    const double longest = free_.room(problem_.x, d_, allowed, negligible);
    const DescentLine line{now_.f, slope_, now_.x_norm, now_.p_norm, now_.gradient()};
    double trial = first_trial(now_.f, problem_.own_estimate(options_.f_est), slope_, longest);
    // Too far out there may be a plain without a way back, or a spike through one point in place of a peak. What
    // is on its way to 0 may be a width or a rate.
    constexpr double far = 0.5;  // of 1 + |x_i|
    // The tightest element limits the first trial: x_i = 3 with d_i = -8 allows 0.5 * 4 / 8 =
    // 0.25, which leads to 1. The search itself may still go as far as longest.
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        if (!is_sure || problem_.x[i] * d_[i] < 0.0)
            trial = std::min(trial, bounded_quotient(far * size_from_one(problem_.x[i]), std::fabs(d_[i])));
    const LineOutcome found =
        function_.search(line, line.limits(options_.linesearch_tol, longest), trial, problem_.x, d_, problem_.g);
    ++options_.iter;
    now_.has_searched = true;
    now_.had_room = longest > 0.0;
    now_.step = found ? found.step : 0.0;
    // f still equals old_f here, so is_level sees no fall and the gradient alone decides.
    if (!found) return found;
    // Compared with allowed, not longest: a step that ends sooner at a bound wasn't cut.
    now_.was_cut = found.step >= allowed;
    now_.f = found.f;
    now_.x_norm = norm(n_, problem_.x);
    return found;
}

// ---- Reports ----

void BoundedMinimiser::report(bool is_last)
{
    options_.nf = problem_.comm->nfun - earlier_calls_;
    problem_.f = now_.f;
    // Comes before the test below, as the caller's x, f and g are brought up to date even when
    // nothing is printed.
    problem_.hand_back();
    const bool is_wanted = is_last ? reports_end_ && monitor_.print_level != Xel_NoPrint : monitor_.prints_iterations();
    if (!is_wanted) return;
    // Asks whether there is an answer at all, not whether it is yes.
    monitor_.comm->iter_report = !is_last || !reported_definite();
    monitor_.comm->solution_report = is_last;
    if (monitor_.print_fun != nullptr) return hand_over();

    if (searched_locally_ && monitor_.print_level != Xel_Soln) monitor_.print<XM_LOCAL_SEARCH_DONE>();
    if (is_last) monitor_.print<XM_SOLN_RES>();
    print_iteration();
    if (is_last || monitor_.print_level == Xel_Soln_Iter_Full) print_variables();
}

void BoundedMinimiser::hand_over() const
{
    const auto& [x, f, g] = problem_.callers;
    Xel_Search_Report report = new_report(n_, x, options_);
    report.f = *f;
    report.g = g;
    report.norm_g = free_.length(g);
    report.cond_h = hessian_.reported_condition();
    report.step = now_.step;
    report.step_norm = now_.callers_step_length();
    report.state = free_.state;
    report.local_search = searched_locally_;
    report.posdef = reported_definite().value_or(false);
    xel::optim::hand_over(report, monitor_);
}

void BoundedMinimiser::print_iteration() const
{
    const auto& [x, f, g] = problem_.callers;
    const Integer iter = options_.iter, nf = options_.nf;
    const double g_norm = free_.length(g), x_norm = norm(n_, x), length = now_.callers_step_length();
    const double condition = hessian_.reported_condition();
    const bool is_first = iter == 0, has_definite = reported_definite().has_value();
    const char* const definite = reported_definite().value_or(false) ? "Yes" : "No";
    if (is_first) {
        monitor_.print<XM_OPT_RES>(options_.name);
        monitor_.print<XM_ITER_RES>();
    }
    // With Xel_Soln_Iter_Full a table of variables follows each line, so the headings are needed
    // again.
    if (is_first || monitor_.print_level == Xel_Soln_Iter_Full || monitor_.print_level == Xel_Soln)
        has_definite ? monitor_.print<XM_ITER_HEADINGS_MODN_1>() : monitor_.print<XM_ITER_HEADINGS_QN_1>();
    if (is_first && has_definite)
        monitor_.print<XM_INIT_ITER_VALS_MODN_1>(iter, nf, *f, g_norm, x_norm, condition, definite);
    else if (is_first) monitor_.print<XM_INIT_ITER_VALS_QN_1>(iter, nf, *f, g_norm, x_norm, condition);
    else if (has_definite)
        monitor_.print<XM_ITER_VALS_MODN_1>(iter, nf, *f, g_norm, x_norm, length, now_.step, condition, definite);
    else monitor_.print<XM_ITER_VALS_QN_1>(iter, nf, *f, g_norm, x_norm, length, now_.step, condition);
}

void BoundedMinimiser::print_variables() const
{
    monitor_.print<XM_ITER_HEADINGS_QN_2>();
    for (Integer j = 0; j < problem_.n; ++j) {
        monitor_.print<XM_ITER_VALS_QN_2>(j + 1, problem_.callers.x[j], problem_.callers.g[j]);
        if (free_.state[j] == FreeSet::at_upper) monitor_.print<XM_UPPER>();
        else if (free_.state[j] == FreeSet::at_lower) monitor_.print<XM_LOWER>();
        else if (free_.state[j] == FreeSet::constant) monitor_.print<XM_CONST>();
        else monitor_.print<XM_FREE>();
    }
}

}  // namespace xel::optim
