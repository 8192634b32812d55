/*
 * Minimises a smooth function by conjugate gradients, with a few vectors of length n in place of a
 * matrix. After begin(), each round searches along p, decides whether to end, learns from the step
 * and derives the next p. The inverse Hessian is implied by a diagonal and two pairs of changes in
 * x and g: one summed over the current cycle, one of the last step. search() leaves the old
 * gradient and slope for learn(), which must run before find_direction() uses the new pair.
 */
#include "optim/small/conjugate_gradients.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/small/descent_line.hpp"
#include "optim/smooth/callers_report.hpp"

namespace xel::optim {

ConjugateGradients::ConjugateGradients(ScaledProblem& problem, Xel_Optim_Options& options, const Monitor& monitor)
    : problem_(problem),
      n_(problem.n),
      x_(problem.x),
      g_(problem.g),
      f_(problem.f),
      options_(options),
      monitor_(monitor),
      memory_(array(last_.s, n_), array(last_.y, n_), array(sum_.s, n_), array(sum_.y, n_), array(diagonal_, n_),
              array(p_, n_), array(old_g_, n_), array(old_x_, n_), array(trial_g_, n_), array(hg_, n_), array(hy_, n_),
              array(hsum_, n_))
{
}

Integer ConjugateGradients::run()
{
    const Integer code = iterate();
    problem_.hand_back();
    if (code != XE_USER_STOP && !output_failed()) report(true, code);
    return code;
}

// Sets out from a point that has been evaluated, in units that suit it. Returns XE_NOERROR, unless that is the end.
Integer ConjugateGradients::begin()
{
    problem_.fit(true);
    x_norm_ = length(n_, x_);
    g_norm_ = length(n_, g_);
    if (!std::isfinite(f_) || !std::isfinite(g_norm_)) return XW_NO_IMPROVEMENT;

    if (g_norm_ * g_norm_ < noise()) return XE_GRAD_TOO_SMALL;

    std::fill_n(diagonal_, n_, 1.0);
    for (std::ptrdiff_t i = 0; i < n_; ++i) p_[i] = -g_[i];
    p_norm_ = g_norm_;
    slope_ = -g_norm_ * g_norm_;
    // This makes the next find_direction() start a cycle. Pairs in older units are thus replaced
    // before use: last_ by learn(), sum_ by the start of the cycle.
    cycle_ = problem_.n - 1;
    cycle_f_ = f_;
    return XE_NOERROR;
}

Integer ConjugateGradients::iterate()
{
    problem_.fit(false);
    ++options_.nf;
    if (!problem_.value_and_gradient(x_, f_, g_)) return XE_USER_STOP;
    if (const Integer code = begin(); code != XE_NOERROR) return code;
    while (options_.iter < options_.max_iter) {
        if (options_.iter == 0) report(false);
        if (output_failed()) break;
        Integer code = search();
        ++options_.iter;
        report(false);
        if (code == XE_USER_STOP || monitor_.comm->flag < 0) return XE_USER_STOP;
        if (output_failed()) break;
        // A search that fails in the last iteration allowed ends as XW_TOO_MANY_ITER, whereas one
        // that succeeds there can still pass the test of convergence below.
        if (code != XE_NOERROR && options_.iter >= options_.max_iter) break;
        // A failed search, or a step cut by the solver's own limit, may be due to units that no
        // longer fit. The run then sets out from here in new ones and skips learn(), since the
        // step was measured in the old ones.
        if ((code != XE_NOERROR || was_cut_) && problem_.has_outgrown_units()) {
            code = begin();
            if (code == XE_NOERROR) continue;
            if (code == XE_GRAD_TOO_SMALL) code = XE_NOERROR;  // the search had no way to go
        }
        const bool may_end = code != XE_NOERROR || has_converged();
        if (may_end && !look_again(code)) return code;
        learn();
        if (may_end && look_.has_found_first()) start_anew();
        find_direction();
    }
    return output_failed() ? monitor_.output->status : XW_TOO_MANY_ITER;
}

bool ConjugateGradients::has_converged() const
{
    // A gradient beneath the noise suffices alone; otherwise three tests must hold at once. With
    // optim_tol = 1e-12, the step must be shorter than 1e-6 (1 + |x|) and the gradient at most
    // 1e-4 times the size of F, besides a negligible fall.
    const double tolerance = options_.optim_tol, size = size_from_one(f_);
    return g_norm_ < noise() ||
           (old_f_ - f_ < negligible_fall() && step_length_ < std::sqrt(tolerance) * (1.0 + x_norm_) &&
            g_norm_ <= std::cbrt(tolerance) * size);
}

// Takes a last look before the run ends with this code. Returns whether it goes on instead.
bool ConjugateGradients::look_again(Integer& code)
{
    const auto value = [&](const double at[], double& f_there) {
        ++options_.nf;
        return problem_.value_and_gradient(at, f_there, trial_g_);
    };
    const LastLook::Verdict verdict = look_.judge({n_, x_, g_, nullptr}, f_, negligible_fall(), hg_, value);
    if (verdict == LastLook::Verdict::lower) return true;
    // A failed search keeps its own code, unless the look itself was stopped.
    if (code == XE_NOERROR || verdict == LastLook::Verdict::stopped) code = LastLook::code_of(verdict);
    return false;
}

// Starts anew with the diagonal that the last look has left, and nothing else.
void ConjugateGradients::start_anew()
{
    std::copy_n(hg_, n_, diagonal_);
    cycle_ = problem_.n - 1;
    // find_direction() passes over a last step without positive curvature, so the pair that
    // learn() has just formed stays out of the next direction.
    last_.curvature = 0.0;
}

// ---- A step ----

Integer ConjugateGradients::search()
{
    trace_iteration();
    old_f_ = f_;
    old_slope_ = slope_;
    std::copy_n(x_, n_, old_x_);
    std::copy_n(g_, n_, old_g_);

    StepSearch line = new_search();
    const double trial = first_trial(f_, problem_.own_estimate(options_.f_est), slope_, line.longest);
    for (line.start(trial_within_reach(n_, x_, p_, trial)); !line.done;) {
        for (std::ptrdiff_t i = 0; i < n_; ++i) x_[i] = old_x_[i] + line.step * p_[i];
        double f_there = 0.0;
        ++options_.nf;
        if (!problem_.value_and_gradient(x_, f_there, trial_g_)) return XE_USER_STOP;
        line.take(f_there, dot(n_, trial_g_, p_));
        // g_ changes only with an improvement and so belongs to the best step, while x_ moves with
        // every trial and may have to be put back after the loop.
        if (line.improved) std::copy_n(trial_g_, n_, g_);
    }
    step_ = line.best_step;
    f_ = line.best_f;
    slope_ = line.best_slope;
    // An infinite slope makes p infinite, and 0 times that is no number.
    if (!line.improved)
        for (std::ptrdiff_t i = 0; i < n_; ++i) x_[i] = step_ == 0.0 ? old_x_[i] : old_x_[i] + step_ * p_[i];
    x_norm_ = length(n_, x_);
    g_norm_ = length(n_, g_);
    step_length_ = step_ * p_norm_;
    // Only a limit that isn't the caller's counts as a cut, for which iterate() may choose new
    // units.
    was_cut_ = step_ >= line.longest && !problem_.longest_is_callers;
    callers_step_length_ = step_ * problem_.callers_length(p_);
    return !line.failed()                     ? XE_NOERROR
         : line.ending == StepEnding::no_room ? XW_STEP_BOUND_TOO_SMALL
         : line.ending == StepEnding::refused ? XE_DERIV_ERRORS
                                              : XW_NO_IMPROVEMENT;
}

StepSearch ConjugateGradients::new_search() const
{
    constexpr double spacing = eps_08;  // steps as close as that are one
    // The fastest move of a variable, counted in spacings of its own size. Its inverse is the step
    // that moves this variable by one spacing: |p_i| = 4 and a size of 2 give half the spacing.
    double steepest = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        steepest = std::max(steepest, std::fabs(p_[i]) / (spacing * size_from_one(x_[i])));
    StepSearch line{.uses_slopes = true,
                    .judges_descent = true,
                    .f0 = f_,
                    .slope0 = slope_,
                    .target_slope = options_.linesearch_tol * std::fabs(slope_),
                    .noise = noise(),
                    .longest = problem_.most_steps(p_, p_norm_),
                    .relative = spacing,
                    .traces = traces()};
    // The same for x as a whole: |x| = 9 and |p| = 5 give 10 / 5 = 2 spacings, unless longest is
    // less.
    line.absolute = std::min(line.longest, bounded_quotient(spacing * (1.0 + x_norm_), p_norm_));
    line.least = std::min(line.absolute, bounded_quotient(1.0, steepest));
    return line;
}

// ---- The next direction ----

void ConjugateGradients::learn()
{
    double curvature = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        last_.s[i] = step_ * p_[i];
        last_.y[i] = g_[i] - old_g_[i];
        curvature += last_.s[i] * last_.y[i];
    }
    last_.curvature = curvature;

    const double fall = old_f_ - f_;
    // The step just taken was the first since a cycle started, so its fall against the one before
    // tells whether starting paid. After a fall of 1, one of 3 doubles worth_, which ends later
    // cycles sooner; 0.4 halves it, and 1.5 leaves it.
    if (cycle_ == 1) {
        if (fall > 2.0 * last_fall_) worth_ *= 2.0;
        else if (fall < 0.5 * last_fall_) worth_ *= 0.5;
    }
    last_fall_ = fall;
    // Without positive curvature the quotient y * y / curvature would be negative or undefined, so
    // the diagonal stays as it was.
    if (curvature > 0.0) update_diagonal();
}

// Broyden's family of updates, of which only the diagonal is kept. Its elements stay comparable.
void ConjugateGradients::update_diagonal()
{
    const double widest = widest_range(n_);
    double largest = 0.0, least = widest;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double y = last_.y[i], old_g = old_g_[i];
        // B s is -step times the old gradient when p = -H g, so the term that BFGS subtracts needs
        // no product with a matrix: it is old_g^2 / old_slope_, negative on a descent. With an
        // element of 1, y = 2, curvature 4, old_g = 1 and slope -2, d = 1 + 1 - 0.5 = 1.5.
        const double d = y * y / last_.curvature + diagonal_[i] + old_g * old_g / old_slope_;
        if (d >= 0.0) diagonal_[i] = d;
        largest = std::max(largest, diagonal_[i]);
        least = std::min(least, diagonal_[i]);
    }
    // After this floor no element is 0 beside a positive largest one, so the quotient below stays
    // finite.
    if (least <= precision * largest) {
        least = precision * largest;
        for (std::ptrdiff_t i = 0; i < n_; ++i) diagonal_[i] = std::max(diagonal_[i], least);
    }
    if (largest / least > widest) {
        // The power narrows the range to widest and keeps the order of the elements. If widest
        // were 1e3, elements 1 and 1e6 would get the power 0.5 and become 1 and 1e3.
        const double power = std::log(widest) / std::log(largest / least);
        for (std::ptrdiff_t i = 0; i < n_; ++i) diagonal_[i] = std::pow(diagonal_[i], power);
    }
    trace_vector("e04dgy: n element vector hnew is\n", diagonal_);
}

// With worth_ = 0.25, a cycle that has gained 8 ends after a step that gained 1, since 2 > 1. A
// sum without positive curvature, or with NaN, can't be used either, as update() divides by it.
bool ConjugateGradients::starts_cycle() const
{
    // A cycle ends as well with a step that falls by less than its share of the whole cycle.
    return cycle_ >= problem_.n - 1 || worth_ * (cycle_f_ - f_) > last_fall_ || !(sum_.curvature > 0.0);
}

// The inverse Hessian is that of the diagonal, updated by the cycle's step and by the last one, each by the formula of
// Broyden, Fletcher, Goldfarb and Shanno.
void ConjugateGradients::find_direction()
{
    const bool starts = starts_cycle();
    if (starts && traces()) x04aaz("e04dgz: A new cycle is starting.\n");
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        hg_[i] = g_[i] / diagonal_[i];
        hy_[i] = last_.y[i] / diagonal_[i];
    }
    if (!starts) {
        for (std::ptrdiff_t i = 0; i < n_; ++i) hsum_[i] = sum_.y[i] / diagonal_[i];
        // The order matters: hg_ and hy_ must both have learnt the cycle's step before the last
        // one is applied, because update() needs H y with the same H as H g.
        update(sum_, hsum_, g_, hg_);
        update(sum_, hsum_, last_.y, hy_);
    }
    if (last_.curvature > 0.0) update(last_, hy_, g_, hg_);
    for (std::ptrdiff_t i = 0; i < n_; ++i) p_[i] = -hg_[i];
    trace_vector("e04dgx: n element vector hjp1v is\n", p_);
    p_norm_ = length(n_, p_);

    cycle_ = starts ? 1 : cycle_ + 1;
    if (starts) cycle_f_ = f_;
    // The last step joins the sum only now, for the next direction. The curvature is formed from
    // the sums, since one step's s times another's y counts, too.
    slope_ = sum_.curvature = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        slope_ += g_[i] * p_[i];
        sum_.s[i] = starts ? last_.s[i] : sum_.s[i] + last_.s[i];
        sum_.y[i] = starts ? last_.y[i] : sum_.y[i] + last_.y[i];
        sum_.curvature += sum_.s[i] * sum_.y[i];
    }
}

// hw is a product H w: it becomes that with the H which has learnt this step, too. hy is H y.
void ConjugateGradients::update(const Secant& step, const double hy[], const double w[], double hw[]) const
{
    const auto& [s, y, curvature] = step;
    double yhy = 0.0, ws = 0.0, why = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        yhy += y[i] * hy[i];
        ws += w[i] * s[i];
        why += w[i] * hy[i];
    }
    // For w = y both factors come to 1, so that hw becomes s: the new H maps the change of the
    // gradient to the step. The curvature must not be 0.
    const double along_s = (ws * (1.0 + yhy / curvature) - why) / curvature, along_hy = ws / curvature;
    for (std::ptrdiff_t i = 0; i < n_; ++i) hw[i] = hw[i] + along_s * s[i] - along_hy * hy[i];
}

// ---- Reports ----

void ConjugateGradients::report(bool is_last, Integer code)
{
    if (is_last ? monitor_.print_level != Xel_Soln && monitor_.print_level != Xel_Soln_Iter
                : !monitor_.prints_iterations())
        return;
    monitor_.comm->iter_report = !is_last;
    monitor_.comm->solution_report = is_last;
    // For the last report, run() has already handed the point back.
    if (!is_last) problem_.hand_back();
    const auto& [x, f, g] = problem_.callers;
    if (monitor_.print_fun != nullptr) {
        Xel_Search_Report report = new_report(problem_.n, x, options_);
        report.g = g;
        report.f = *f;
        report.step = step_;
        report.step_norm = callers_step_length_;
        // After a step the function may ask for an end, but not take back what another one asked for.
        const bool can_end = options_.iter > 0 && !is_last && monitor_.comm->flag >= 0;
        // A negative flag that the print function sets here is what iterate() tests right after
        // the report.
        return can_end ? monitor_.print_fun(&report, monitor_.comm) : hand_over(report, monitor_);
    }
    if (is_last) return print_solution(code);
    const double x_norm = length(n_, x), g_norm = length(n_, g);
    if (options_.iter > 0)
        return monitor_.print<XM_ITER_VALS>(options_.iter, options_.nf, *f, g_norm, x_norm, callers_step_length_,
                                            step_);
    monitor_.print<XM_OPT_RES>(options_.name);
    monitor_.print<XM_ITER_RES>();
    monitor_.print<XM_ITER_HEADINGS>();
    monitor_.print<XM_INIT_ITER_VALS>(options_.iter, options_.nf, *f, g_norm, x_norm);
}

void ConjugateGradients::print_solution(Integer code) const
{
    if (monitor_.print_level == Xel_Soln) monitor_.print<XM_OPT_RES>(options_.name);
    monitor_.print<XM_SOLN_RES>();
    monitor_.print<XM_SOLN_HEADINGS>();
    const auto& [x, f, g] = problem_.callers;
    for (Integer i = 0; i < problem_.n; ++i) monitor_.print<XM_SOLN_VALS>(i + 1, x[i], g[i]);
    monitor_.print<XM_OBJ_VALUE>(*f);
    monitor_.print<XM_EXIT_ITER_NUM>(options_.iter, options_.nf);
    // XE_DERIV_ERRORS and XE_GRAD_TOO_SMALL get neither of the two closing messages.
    if (code == XE_NOERROR) monitor_.print<XM_SOLN_FOUND>();
    else if (code != XE_DERIV_ERRORS && code != XE_GRAD_TOO_SMALL) monitor_.print<XM_WARNING>();
}

// Into the debug file.
void ConjugateGradients::trace_iteration() const
{
    // The texts are formatted only past this test, so a run without traces doesn't spend time on
    // them.
    if (!traces()) return;
    x04aaz("e04dgz:\n");
    x04aaz(Text("  iter = %2ld  icycle = %2ld  epsaf = %16.8e", options_.iter, cycle_, noise()));
    x04aaz(Text("  thetaq = %16.8e\n", worth_));
    x04aaz(Text("  gtg = %16.8g  pnorm = %16.8e gnorm = %16.8e\n", g_norm_ * g_norm_, p_norm_, g_norm_));
}

void ConjugateGradients::trace_vector(const char* heading, const double v[]) const
{
    const Trace trace{traces(), {1}};
    trace.vector(1, heading, n_, v, "%16.8g");
}

}  // namespace xel::optim
