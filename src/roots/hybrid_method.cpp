#include "roots/hybrid_method.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/factor/dogleg.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/factor/rank_one_update.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::roots {
namespace {

// A trial whose residual is so many times longer than that of x tells little about the Jacobian near x.
constexpr double far_off = 10.0;
// A second start then tries a step so many times shorter, since an update would learn slopes so steep that all further
// steps are next to nothing. It does so this often in all: more could lead right up to a jump of f, which differences
// would take for a slope.
constexpr double shortening = 5.0;
constexpr Integer most_shortened = 9;

// What a step must achieve of the reduction that the model promised: with less the region shrinks, with more it may
// grow.
constexpr double poor = 0.1, good = 0.5;
// How near to the promise, as a part of it, the model is as good as exact: the region then fits the step.
constexpr double nearly_exact = 0.1;

// The relative reductions of the squared residual that count as progress, and how many steps in succession may do
// without them. With a new Jacobian more is due, so that patience ends earlier.
constexpr double least_reduction = 0.001, least_with_new_jacobian = 0.1;
constexpr Integer patience = 10, patience_with_new_jacobians = 5;

// A step that is no longer than this beside x is made of rounding errors.
constexpr double rounding = 16.0 * precision;
// A residual that is no longer than this beside the first one is made of rounding errors, too: they make whole steps
// fail.
constexpr double next_to_nothing = 1e-12;

// Where the caller computes with few digits, errors may make up this part of an equation's largest term.
constexpr double few_digits = 1e-4;

// Next to the edge of the domain, a solution is confirmed by a step so many times as long as xtol asks for: steps that
// are cut there get no closer.
constexpr double next_to_edge = 10.0;

class HybridMethod {
public:
    HybridMethod(CallersSystem system, Integer n, const HybridOptions& options, const HybridArrays& arrays,
                 HybridCounts& counts)
        : system_(system),
          n_(n),
          options_(options),
          at_(arrays),
          r_{n, arrays.r},
          column_norms_(arrays.point),
          predicted_(arrays.image),
          counts_(counts)
    {
        if (at_.weight != nullptr) std::fill_n(at_.weight, n_, 1.0);
    }
    Integer run()
    {
        const Integer ending = search();
        leave_weights(at_.f);
        return ending;
    }

private:
    // What a step was worth: the relative reduction of the squared residual, and its ratio to what the model promised.
    struct Gain {
        double actual, ratio;
        bool accepted() const { return ratio >= 1e-4; }
    };

    Integer search();
    Integer refresh_jacobian();
    void measure_equations(const MatrixView<double>& jacobian, double sizes[]);
    bool equations_hold(const MatrixView<double>& jacobian, double part);
    void weigh_equations();
    Integer monitor();
    void choose_step();
    bool is_far_off() const { return trial_f_length_ > far_off * f_length_; }
    bool shorten_step();
    Gain measure_step();
    void adjust_region(double ratio);
    void accept_step();
    Integer judge_progress(Gain gain);
    bool is_short(double part) const;
    bool is_creeping() const;
    bool is_doubtful() const;
    bool confirm_solution();
    void update_jacobian(Gain gain);

    // Calls the caller's function, which sees no weights, and returns the flag as it was left there.
    Integer call(Integer wanted, const double x[], double f[])
    {
        if (wanted != want::values) leave_weights(f);
        system_(n_, x, f, at_.q, at_.stride, &wanted);
        enter_weights(f);
        return wanted;
    }
    // Exact, since weights are powers of two.
    void enter_weights(double f[]) const
    {
        for (std::ptrdiff_t i = 0; i < n_ && at_.weight != nullptr; ++i) f[i] *= at_.weight[i];
    }
    void leave_weights(double f[]) const
    {
        for (std::ptrdiff_t i = 0; i < n_ && at_.weight != nullptr; ++i) f[i] /= at_.weight[i];
    }
    double length(const double v[]) const { return norm(n_, v); }
    double widest_radius() const { return options_.first_radius * (x_length_ == 0.0 ? 1.0 : x_length_); }
    // product := scale * v, element by element; returns its length.
    double scaled_length(const double v[], double product[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) product[j] = at_.scale[j] * v[j];
        return length(product);
    }

    CallersSystem system_;
    const Integer n_;
    const HybridOptions& options_;
    const HybridArrays& at_;  // the arrays of the run
    const PackedTriangle r_;  // the triangle R of the Jacobian Q R
    // What shares its place with other working space:
    double* const column_norms_;  // of a new Jacobian, until there is a point to try
    double* const predicted_;     // Q' times the residual of the linear model, from measure_step to update_jacobian
    HybridCounts& counts_;

    double radius_ = 0.0;  // of the region where the model is trusted, in scaled lengths
    double x_length_ = 0.0, f_length_ = 0.0, first_f_length_ = 0.0, trial_f_length_ = 0.0;
    double step_length_ = 0.0;
    Integer accepted_ = 0, shortened_ = 0;                 // steps in all
    Integer successes_ = 0, failures_ = 0;                 // in succession
    Integer slow_steps_ = 0, slow_with_new_jacobian_ = 0;  // in succession
    bool step_is_cut_ = false;                             // the region where the model is trusted ends the step
    bool jacobian_is_new_ = false;
    bool has_failed_ = false;      // a step since the last new Jacobian
    bool equations_hold_ = false;  // at the last new Jacobian, as well as differences can tell
    bool is_at_solution_ = false;  // as far as the last new Jacobian tells
    // The step that confirms a solution has to be shorter than usual: since a whole step last went well, f had no value
    // somewhere, or differences told less about x.
    bool needs_close_step_ = false;
};

Integer HybridMethod::search()
{
    Integer flag = want::values;
    if (counts_.evaluations == 0) {
        flag = call(flag, at_.x, at_.f);
        counts_.evaluations = 1;
    }
    if (flag < 0) return flag;
    if (!all_finite(n_, at_.x) || !all_finite(n_, at_.f)) return hybrid::stuck;
    first_f_length_ = f_length_ = length(at_.f);

    bool seems_converged = false;
    for (;;) {
        flag = refresh_jacobian();
        if (flag < 0) return flag;
        if (seems_converged && confirm_solution()) return hybrid::converged;
        for (;;) {
            flag = monitor();
            if (flag < 0) return flag;
            choose_step();
            // No function of the caller's gets to see a point that is not a number.
            if (!(step_length_ < out_of_range)) return f_length_ == 0.0 ? hybrid::converged : hybrid::stuck;

            flag = call(want::values, at_.point, at_.residual);
            ++counts_.evaluations;
            if (flag < 0) return flag;
            trial_f_length_ = length(at_.residual);
            if (shorten_step()) continue;
            const Gain gain = measure_step();
            adjust_region(gain.ratio);
            if (gain.accepted()) accept_step();
            const Integer ending = judge_progress(gain);
            seems_converged = ending == hybrid::converged && is_doubtful();
            if (ending != hybrid::going_on && !seems_converged) return ending;
            if (seems_converged && slow_with_new_jacobian_ >= patience_with_new_jacobians)
                return hybrid::stuck_with_new_jacobians;
            if (counts_.evaluations >= options_.most_evaluations) return hybrid::too_many_evaluations;
            if (!seems_converged && is_creeping()) return hybrid::creeping;

            if (seems_converged || failures_ == 2) break;
            // A residual beyond the range says nothing about the Jacobian.
            if (all_finite(n_, at_.residual)) update_jacobian(gain);
            jacobian_is_new_ = false;
        }
    }
}

Integer HybridMethod::refresh_jacobian()
{
    jacobian_is_new_ = true;
    has_failed_ = false;
    Integer flag = want::derivatives;
    bool tells_less = false;
    if (system_.has_jacobian()) {
        flag = call(flag, at_.x, at_.f);
        ++counts_.jacobians;
    } else {
        leave_weights(at_.f);
        Differences differences = options_.differences;
        differences.until_it_shows = at_.weight != nullptr;
        const Integer evaluations =
            system_.find_jacobian(differences, n_, at_.x, at_.f, at_.q, at_.stride, &flag, at_.step, at_.point);
        enter_weights(at_.f);
        counts_.evaluations += std::max(evaluations, options_.differences.evaluations(n_));
        // More than usual: some were taken backwards, or with longer steps, and tell less about x.
        tells_less = evaluations > options_.differences.evaluations(n_);
    }
    if (flag < 0) return flag;
    if (at_.weight != nullptr) weigh_equations();

    const MatrixView<double> q{at_.q, at_.stride};
    // Where the equations hold to a few digits, these may be all that the caller's numbers have. They have to hold
    // beside their sizes at x, since those at the start may be huge, and beside those at the start, since a difference
    // across a jump of f makes the ones at x huge.
    const bool holds_to_few_digits = at_.weight != nullptr && f_length_ < few_digits && equations_hold(q, few_digits);
    needs_close_step_ |= tells_less && !holds_to_few_digits;
    equations_hold_ = equations_hold(q, std::sqrt(precision));
    double* const tau = at_.step;
    for (std::ptrdiff_t j = 0; j < n_; ++j) column_norms_[j] = norm(n_, {at_.q + j, at_.stride});
    factorise_qr<double>(n_, n_, q, tau);
    if (!options_.own_scale) {
        for (std::ptrdiff_t j = 0; j < n_; ++j) {
            if (accepted_ == 0) at_.scale[j] = column_norms_[j] == 0.0 ? 1.0 : column_norms_[j];
            else at_.scale[j] = std::max(at_.scale[j], column_norms_[j]);
        }
    }
    if (accepted_ == 0) {
        x_length_ = scaled_length(at_.x, at_.image);
        radius_ = widest_radius();
    }

    std::copy_n(at_.f, n_, at_.qtf);
    multiply_by_orthogonal_factor<double>(LeftSide, Transpose, n_, 1, n_, q, tau, {at_.qtf, 1});
    for (std::ptrdiff_t i = 0; i < n_; ++i) std::copy(&q(i, i), &q(i, 0) + n_, &r_(i, i));
    form_orthogonal_factor<double>(n_, n_, n_, q, tau);
    return flag;
}

// The sizes of the equations at x, by their largest terms. Where all of these are 0, the size is what they may become
// as far away as the other equations tell.
void HybridMethod::measure_equations(const MatrixView<double>& jacobian, double sizes[])
{
    double* const slopes = at_.step;
    double distance = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        double size = std::fabs(at_.f[i]), slope = 0.0;
        for (std::ptrdiff_t j = 0; j < n_; ++j) {
            if (!is_finite(jacobian(i, j))) continue;  // an infinite slope tells no size
            size = std::max(size, std::fabs(jacobian(i, j) * at_.x[j]));
            slope = std::max(slope, std::fabs(jacobian(i, j)));
        }
        if (slope > 0.0) distance = std::max(distance, size / slope);
        sizes[i] = size;
        slopes[i] = slope;
    }
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        if (sizes[i] == 0.0) sizes[i] = slopes[i] * distance;
}

// Whether each equation holds but for this part of its largest term.
bool HybridMethod::equations_hold(const MatrixView<double>& jacobian, double part)
{
    double* const sizes = at_.image;
    measure_equations(jacobian, sizes);
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        if (!(std::fabs(at_.f[i]) <= part * sizes[i] && sizes[i] < out_of_range)) return false;
    return true;
}

// Those of the Jacobian; at the start the weights are found first.
void HybridMethod::weigh_equations()
{
    const MatrixView<double> jacobian{at_.q, at_.stride};
    if (accepted_ == 0) {
        leave_weights(at_.f);
        measure_equations(jacobian, at_.weight);
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            constexpr int within_range = 1000;
            const double size = at_.weight[i];
            const bool is_known = size > 0.0 && size < out_of_range;
            at_.weight[i] =
                is_known ? std::ldexp(1.0, -std::clamp(std::ilogb(size), -within_range, within_range)) : 1.0;
        }
        enter_weights(at_.f);
        f_length_ = length(at_.f);
    }
    for (std::ptrdiff_t i = 0; i < n_; ++i) scale(n_, at_.weight[i], &jacobian(i, 0));
}

Integer HybridMethod::monitor()
{
    const Integer period = options_.monitoring_period;
    return period > 0 && accepted_ % period == 0 ? call(want::monitoring, at_.x, at_.f) : 0;
}

void HybridMethod::choose_step()
{
    dogleg(r_, at_.scale, at_.qtf, radius_, at_.step, at_.point, at_.image);
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        at_.step[j] = -at_.step[j];
        at_.point[j] = at_.x[j] + at_.step[j];
    }
    step_length_ = scaled_length(at_.step, at_.image);
    step_is_cut_ = step_length_ > 0.999 * radius_;  // as far as rounding errors tell
    if (accepted_ == 0) radius_ = std::min(radius_, step_length_);
}

// Whether a second start has landed far off: it then tries a shorter step, and the long one counts for nothing.
bool HybridMethod::shorten_step()
{
    if (at_.weight == nullptr || !is_far_off() || shortened_ == most_shortened) return false;
    if (counts_.evaluations >= options_.most_evaluations) return false;
    ++shortened_;
    radius_ = step_length_ / shortening;
    return true;
}

HybridMethod::Gain HybridMethod::measure_step()
{
    const auto reduction = [this](double new_length, double otherwise) {
        if (!(new_length < f_length_)) return otherwise;
        const double ratio = new_length / f_length_;
        return 1.0 - ratio * ratio;
    };
    const double actual = reduction(trial_f_length_, -1.0);

    std::copy_n(at_.step, n_, predicted_);
    r_.multiply(predicted_);
    axpy(n_, 1.0, at_.qtf, predicted_);
    const double promised = reduction(length(predicted_), 1.0);
    return {actual, promised > 0.0 ? actual / promised : 0.0};
}

void HybridMethod::adjust_region(double ratio)
{
    if (ratio < poor) {
        successes_ = 0;
        ++failures_;
        has_failed_ = true;
        radius_ *= 0.5;
        return;
    }
    failures_ = 0;
    ++successes_;
    if (ratio >= good || successes_ > 1) radius_ = std::max(radius_, 2.0 * step_length_);
    if (std::fabs(ratio - 1.0) <= nearly_exact) radius_ = 2.0 * step_length_;
}

void HybridMethod::accept_step()
{
    std::copy_n(at_.point, n_, at_.x);
    std::copy_n(at_.residual, n_, at_.f);
    x_length_ = scaled_length(at_.x, at_.point);
    f_length_ = trial_f_length_;
    ++accepted_;
}

Integer HybridMethod::judge_progress(Gain gain)
{
    const bool has_value = std::isfinite(trial_f_length_), goes_well = gain.ratio >= good;
    if (!has_value) needs_close_step_ = true;
    else if (goes_well && !step_is_cut_) needs_close_step_ = false;

    // A step to where f has no value isn't slow, but too long, as far as halving it can help. Nor is one slow that goes
    // well until the region ends it: beside an x next to 0 the region is small, too, and has to grow.
    constexpr Integer most_halvings = 40;
    const bool may_be_slow = has_value ? !(goes_well && step_is_cut_) : failures_ > most_halvings;
    slow_steps_ = gain.actual >= least_reduction ? 0 : slow_steps_ + may_be_slow;
    slow_with_new_jacobian_ = gain.actual >= least_with_new_jacobian ? 0 : slow_with_new_jacobian_ + jacobian_is_new_;

    if (radius_ <= options_.xtol * x_length_ || f_length_ == 0.0 || step_length_ == 0.0) return hybrid::converged;
    if (jacobian_is_new_) is_at_solution_ = is_short(options_.xtol);
    // A search goes on after ten slow steps where a new Jacobian didn't confirm its solution. The count then stays at
    // ten or passes it, and a good step that the region cuts must not end the search.
    const bool lost_patience =
        (may_be_slow && slow_steps_ == patience) || slow_with_new_jacobian_ == patience_with_new_jacobians;
    if (lost_patience) {
        if (is_at_solution_) return options_.xtol > rounding ? hybrid::converged : hybrid::tolerance_too_small;
        return slow_steps_ == patience ? hybrid::stuck : hybrid::stuck_with_new_jacobians;
    }
    return radius_ <= precision * x_length_ ? hybrid::tolerance_too_small : hybrid::going_on;
}

// Whether the step changes each variable by no more than this part of it. A zero on the diagonal of R tells nothing
// about the length of a step, nor does an infinity, which makes it 0.
bool HybridMethod::is_short(double part) const
{
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        const double enough = std::max(part * std::fabs(at_.x[j]), rounding * x_length_ / at_.scale[j]);
        const double slope = std::fabs(r_(j, j));
        if (!(slope > 0.0 && slope < out_of_range && std::fabs(at_.step[j]) <= enough)) return false;
    }
    return true;
}

// Whether half of the evaluations have led to little. Down an exponential, each step takes f down by a factor e only,
// but all of them by many powers of ten: such a search is on its way.
bool HybridMethod::is_creeping() const
{
    return options_.ends_creeping && counts_.evaluations >= options_.most_evaluations / 2 &&
           f_length_ > next_to_nothing * first_f_length_;
}

// Whether the region may be small for want of a good model rather than near a solution. Near one, steps succeed and
// change each variable by little, until f is next to nothing. With a scale of the solver's own, the region also gets
// small beside x where the scale grows: a second start always needs a new Jacobian. A tolerance of 1 or more asks for
// no model.
bool HybridMethod::is_doubtful() const
{
    if (f_length_ == 0.0 || options_.xtol >= 1.0 || equations_hold_) return false;
    if (at_.weight != nullptr) return true;
    if (!step_is_cut_ && f_length_ <= next_to_nothing * first_f_length_) return false;
    return has_failed_ || !is_short(std::sqrt(options_.xtol));
}

// Whether a new Jacobian confirms that a solution is near: near a solution the whole step of Newton's method is short
// as well. If the step isn't short, the search goes on with that step. Until f has become small, each variable counts
// by itself, since a large one hides the others; so it does in a second start, whose scale may hide some. Where the
// equations hold, the step may have any length: differences tell nothing about a variable that is 0. Steps to where f
// has no value make the region small in all variables, however far from the solution the others are: then, and where
// differences tell less about x, nearly the accuracy that was asked for has to be there.
bool HybridMethod::confirm_solution()
{
    if (equations_hold_) return true;
    radius_ = out_of_range;
    choose_step();
    double part = std::sqrt(options_.xtol);
    if (needs_close_step_) part = std::min(part, next_to_edge * options_.xtol);
    const bool each = at_.weight != nullptr || f_length_ > options_.xtol * first_f_length_;
    if (each ? is_short(part) : step_length_ <= part * x_length_) return true;
    radius_ = std::min(widest_radius(), step_length_);
    return false;
}

// Broyden's update: the least change of J = Q R that explains the last step.
void HybridMethod::update_jacobian(Gain gain)
{
    double *const change = at_.point, *const direction = at_.step, *const rotations = at_.image;
    const auto q = full_matrix<const double>(n_, n_, at_.q, at_.stride);
    general_product<double>(Transpose, q, 1.0, at_.residual, 0.0, change);
    if (gain.accepted()) std::copy_n(change, n_, at_.qtf);
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        change[j] = (change[j] - predicted_[j]) / step_length_;
        direction[j] = at_.scale[j] * ((at_.scale[j] * direction[j]) / step_length_);
    }
    update_triangle(n_, n_, at_.r, direction, change, rotations);
    apply_rotations(n_, n_, at_.q, at_.stride, change, rotations);
    apply_rotations(1, n_, at_.qtf, n_, change, rotations);
}

}  // namespace

Integer solve_system(CallersSystem system, Integer n, const HybridOptions& options, const HybridArrays& arrays,
                     HybridCounts& counts)
{
    const bool scaled =
        !options.own_scale || std::all_of(arrays.scale, arrays.scale + n, [](double d) { return d > 0.0; });
    const Integer ending = scaled ? HybridMethod(system, n, options, arrays, counts).run() : Integer{hybrid::bad_scale};
    if (options.monitoring_period > 0) {
        Integer flag = want::monitoring;
        system(n, arrays.x, arrays.f, arrays.q, arrays.stride, &flag);
    }
    return ending;
}

}  // namespace xel::roots
