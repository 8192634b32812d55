#include "ode/stiff_step.hpp"

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/factor/lu.hpp"

namespace xel::ode {
namespace {

constexpr Integer most_iterations = 3;
// Odd: at a jump of f the solution may take turns at its two sides, and with an even number all matrices would belong
// to one of them, where no iteration fails.
constexpr Integer steps_per_matrix = 17;
constexpr double change_per_matrix = 0.3;  // of h l0, relative
constexpr Integer most_failed_iterations = 5, most_failed_tests = 4;
constexpr Integer trouble_per_failure = 10;  // of an iteration; error tests count less, and each step takes 1 away

// Corrections that shrink by less won't get there in so few iterations.
constexpr double clearly_smaller = 0.9;
// A single correction may be small by chance, so that the rate of convergence falls to a fifth at most.
constexpr double rate_kept = 0.2;
// The estimate of what is left errs on the safe side, for an unfinished iteration would disturb the error test: the
// correction counts so many times, and so does its rate.
constexpr double correction_weight = 2.5, rate_margin = 1.5;

// In tolerances
constexpr double no_error = 1e-10;   // at rest, or in steady change
constexpr double negligible = 0.05;  // what remains to be corrected, or how far the solution moves in a step

}  // namespace

void StiffStep::start(double h)
{
    s_.order = s_.order_last = 1;
    s_.l0 = 1.0;
    s_.h = s_.hu = h;
    s_.nwait = 2;
    // After the second failure no leap follows, which might end where the last ones did.
    s_.rho_max = s_.constants[s_.restarts < 2 ? 2 : 1];
    s_.kappa = 0.0;  // there is no matrix
    s_.nfi = s_.efail = 0;
    s_.enlarging = TRUE;
    s_.aims_at_tcrit = FALSE;
    double *const y = history_.column(0), *const slope = history_.column(1);
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        y[i] = call_.y[i];
        slope[i] = h * call_.yprime[i];
    }
}

// Steps that hardly move t could get to the other side of a pole unnoticed.
double StiffStep::shortest() const { return std::max(s_.hmin, precision * std::fabs(s_.tcur)); }

StiffRequest StiffStep::end(StepEnding ending)
{
    s_.step_result = static_cast<Integer>(ending);
    return StiffRequest::none;
}

// ---- Prediction ----

StiffRequest StiffStep::begin()
{
    s_.step_result = static_cast<Integer>(StepEnding::under_way);
    const double tcur = s_.tcur;
    s_.tcur = s_.aims_at_tcrit ? settings_.tcrit : tcur + s_.h;
    s_.told = tcur;
    history_.advance(s_.order);
    const bool outdated = std::fabs(s_.kappa - 1.0) > change_per_matrix || s_.n_steps >= s_.nmat + steps_per_matrix;
    return predict(outdated && !s_.functional);
}

StiffRequest StiffStep::predict(bool new_matrix)
{
    s_.new_matrix = new_matrix;
    s_.iteration = 0;
    s_.tested_again = FALSE;
    const double *const y = history_.column(0), *const slope = history_.column(1);
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        call_.y[i] = y[i];
        call_.yprime[i] = slope[i] / s_.h;
    }
    std::fill_n(at_.correction, n_, 0.0);
    return StiffRequest::slopes;
}

void StiffStep::retreat()
{
    s_.tcur = s_.told;
    history_.retreat(s_.order);
    s_.rho_max = s_.constants[0];
}

// ---- The iteration matrix I - h l0 J ----

StiffRequest StiffStep::form_matrix()
{
    s_.hl_formed = hl();
    s_.kappa = 1.0;
    s_.nmat = s_.n_steps;
    s_.rate = 0.7;
    if (KeptJacobian* const jacobian = call_.jacobian) {
        jacobian->is_old = jacobian->is_good;
        if (jacobian->is_old) return form_from(*jacobian);
        jacobian->is_good = true;  // until it fails
    }
    count(s_.n_jacobians);
    if (settings_.is_callers_matrix) {
        std::fill_n(call_.pmat, n_ * n_, 0.0);
        return StiffRequest::matrix;
    }
    const double size = norm(at_.residual);
    s_.scale = 1000.0 * std::fabs(s_.h) * precision * static_cast<double>(n_) * size;
    if (s_.scale == 0.0) s_.scale = 1.0;
    s_.column = 0;
    return perturb();
}

StiffRequest StiffStep::form_from(const KeptJacobian& jacobian)
{
    const MatrixView<double> p = call_.matrix();
    const double factor = -hl();
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        for (std::ptrdiff_t i = 0; i < n_; ++i) p(i, j) = factor * jacobian.columns[n_ * j + i];
        p(j, j) += 1.0;
    }
    return take_matrix();
}

StiffRequest StiffStep::perturb()
{
    const Integer j = s_.column;
    const double y = history_.column(0)[j], tolerated = 1.0 / at_.weights[j];
    const double step = std::max(std::sqrt(precision) * std::max(std::fabs(y), tolerated), s_.scale * tolerated);
    call_.y[j] = y + step;
    s_.delta = call_.y[j] - y;  // the step as it was rounded
    return StiffRequest::column;
}

StiffRequest StiffStep::take_column()
{
    count(s_.n_residuals);
    const Integer j = s_.column;
    const MatrixView<double> p = call_.matrix();
    const double *const slopes = at_.correction, *const residual = at_.residual, factor = -hl() / s_.delta;
    for (std::ptrdiff_t i = 0; i < n_; ++i) p(i, j) = factor * (slopes[i] - call_.yprime[i] - residual[i]);
    if (call_.jacobian != nullptr)
        for (std::ptrdiff_t i = 0; i < n_; ++i) call_.jacobian->columns[n_ * j + i] = p(i, j) / -hl();
    p(j, j) += 1.0;
    call_.y[j] = history_.column(0)[j];
    if (++s_.column < n_) return perturb();
    std::fill_n(at_.correction, n_, 0.0);
    return take_matrix();
}

StiffRequest StiffStep::take_matrix()
{
    double* const pivots = call_.pivots();
    const MatrixView<double> p = call_.matrix();
    leave_out_resting(p, pivots);
    s_.rounding = rounding_of_corrections(p, pivots);
    double stiffness = 0.0;  // h l0 times the fastest rate
    for (std::ptrdiff_t i = 0; i < n_; ++i) stiffness = std::max(stiffness, p(i, i));
    RowSizes<double> sizes(pivots);
    s_.is_singular =
        sizes.measure(call_.neq, call_.neq, p) != 0 || factorise_lu(call_.neq, call_.neq, p, sizes, pivots) != 0;
    if (s_.is_singular) {
        const bool was_finite = all_finite(n_ * n_, call_.pmat);
        return give_up_iteration(was_finite ? StepEnding::singular_matrix : StepEnding::no_convergence);
    }
    s_.is_beyond_fold = is_beyond_fold(stiffness) && !is_amount_below_zero();
    return correct();
}

// Components that rest, and go on resting whatever the others do, need no correction, even where they would grow: as
// those infected do while there are none. states has room for n numbers.
void StiffStep::leave_out_resting(const MatrixView<double>& p, double states[]) const
{
    constexpr double rests = 0.0, moves = 1.0, has_moved_others = 2.0;
    const double* const slope = history_.column(1);
    for (std::ptrdiff_t i = 0; i < n_; ++i) states[i] = slope[i] == 0.0 && at_.residual[i] == 0.0 ? rests : moves;

    for (double* mover = std::find(states, states + n_, moves); mover != states + n_;
         mover = std::find(states, states + n_, moves)) {
        *mover = has_moved_others;
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            if (states[i] == rests && p(i, mover - states) != 0.0) states[i] = moves;
    }

    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        if (states[i] != rests) continue;
        for (std::ptrdiff_t j = 0; j < n_; ++j) p(i, j) = i == j ? 1.0 : 0.0;
    }
}

// What rounding errors of f make of a correction. In long steps of reactions near their equilibrium that is far more
// than those of y. With a caller's rough Jacobian small corrections may also mean that the iteration hardly moves.
// terms has room for n numbers.
double StiffStep::rounding_of_corrections(const MatrixView<double>& p, double terms[]) const
{
    constexpr double most = 0.01;  // in tolerances: an iteration whose larger corrections don't shrink has failed
    if (settings_.is_callers_matrix) return 0.0;
    std::fill_n(terms, n_, 0.0);
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        for (std::ptrdiff_t j = 0; j < n_; ++j) terms[i] += std::fabs(p(i, j) * call_.y[j]);
    return std::min(precision * norm(terms), most);
}

// For tiny steps the determinant is near 1. Where it is negative, the step is too long for what grows, and Newton's
// method finds something else: a solution on the other side of a pole, or one that rests while the right one grows. But
// J is seldom exact. Where it is singular, as for reactions that keep a sum, its errors make a pivot of either sign in
// long steps, small beside the terms that it is left of.
bool StiffStep::is_beyond_fold(double stiffness) const
{
    constexpr double long_step = 20.0, uncertain = 0.2;
    const double* const pivots = call_.pivots();
    const MatrixView<double> factors = call_.matrix();
    const auto is_uncertain = [&](std::ptrdiff_t i) {
        double terms = 0.0;
        for (std::ptrdiff_t j = 0; j < i; ++j) terms += std::fabs(factors(i, j) * factors(j, i));
        return std::fabs(factors(i, i)) < uncertain * terms;
    };
    bool is_negative = false;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        if (stiffness > long_step && is_uncertain(i)) return false;
        if (pivots[i] != static_cast<double>(i + 1)) is_negative = !is_negative;  // an exchange
        if (factors(i, i) < 0.0) is_negative = !is_negative;
    }
    return is_negative;
}

// Amounts that come from each other never become negative, except by errors. From there some would grow without bound:
// a long step takes them back.
bool StiffStep::is_amount_below_zero() const
{
    const double* const y = history_.column(0);
    return s_.has_amounts && n_ > 1 && std::any_of(y, y + n_, [](double amount) { return amount < 0.0; });
}

// ---- The corrector ----

StiffRequest StiffStep::take_slopes()
{
    count(s_.n_residuals);
    if (call_.ires == 2) return give_up_iteration(StepEnding::stopped);
    for (std::ptrdiff_t i = 0; i < n_; ++i) at_.residual[i] -= call_.yprime[i];
    if (call_.ires != 1 && call_.ires != -1) return give_up_iteration(StepEnding::no_residual);
    if (!all_finite(n_, at_.residual)) return give_up_iteration(StepEnding::no_convergence);
    if (is_outdated_jacobian()) return give_up_iteration(StepEnding::no_convergence);
    if (is_good_enough()) return test_error();
    return s_.new_matrix && s_.iteration == 0 ? form_matrix() : correct();
}

bool StiffStep::uses_old_jacobian() const { return call_.jacobian != nullptr && call_.jacobian->is_old; }

// Whether a matrix from a kept Jacobian has left too much of a residual that matters. Each component is judged by
// itself, in each step: a rate that was far larger when the Jacobian was found, or a jump of f next to it, makes its
// correction so small that beside others nobody would notice, nor that it wakes up after a rest. What is left adds up,
// so that little matters.
bool StiffStep::is_outdated_jacobian()
{
    constexpr double much = 0.3, little = 0.01;  // of the first residual, and in tolerances
    if (call_.jacobian == nullptr) return false;
    double* const first = call_.jacobian->first_residual;
    if (s_.iteration == 0) std::copy_n(at_.residual, n_, first);
    if (s_.iteration == 0 || !uses_old_jacobian()) return false;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double left = std::fabs(at_.residual[i]);
        if (left > much * std::fabs(first[i]) && left * std::fabs(hl()) * at_.weights[i] > little) return true;
    }
    return false;
}

// Corrections may lead to and fro across a jump of f without end, however little they matter, as where a tank has just
// run empty. In the last fresh start it is enough that next to nothing remains to be corrected.
bool StiffStep::is_good_enough() const { return s_.restarts > 1 && norm(at_.residual) * std::fabs(hl()) <= negligible; }

// Solves for the next correction, which takes the place of the residual.
void StiffStep::solve()
{
    count(s_.n_solves);
    // Beyond a fold plain iteration fails, so that a shorter step follows, unless the differences have only met a jump
    // of f.
    const bool is_plain = s_.functional || s_.is_beyond_fold;
    const double now = hl(), formed = is_plain ? now : s_.hl_formed;
    // The mean makes up for a matrix that was formed for another step size.
    const double factor = 2.0 * now * formed / (now + formed);
    for (std::ptrdiff_t i = 0; i < n_; ++i) at_.residual[i] *= factor;
    if (is_plain) return;
    solve_lu<double>(NoTranspose, call_.neq, 1, call_.matrix(), call_.pivots(), {at_.residual, 1, call_.neq});
}

StiffRequest StiffStep::correct()
{
    solve();
    const double change = norm(at_.residual);
    // Next to a jump of f its differences are wrong by far. The second correction may then only take back what the
    // first one did; the third one tells.
    const bool is_smaller = shrinks(change);
    if (!is_smaller && s_.iteration != 1) return give_up_iteration(StepEnding::no_convergence);
    apply_correction();
    if (s_.tested_again) return test_error();

    if (s_.iteration > 0) estimate_rate(change);
    if (is_smaller && has_converged(change)) {
        if (!s_.alt_test) return test_error();
        s_.tested_again = TRUE;
    } else if (++s_.iteration == most_iterations) {
        return give_up_iteration(StepEnding::no_convergence);
    }
    s_.dprev = change;
    return StiffRequest::slopes;
}

// Whether a correction is smaller than the last one, unless both are rounding errors. The first one has none to be
// compared with.
bool StiffStep::shrinks(double change)
{
    if (s_.iteration > 0) return change <= std::max({clearly_smaller * s_.dprev, precision * s_.y_size, s_.rounding});
    s_.y_size = 1.0 + norm(call_.y);
    return change <= s_.y_size / precision;
}

void StiffStep::apply_correction()
{
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double c = at_.residual[i];
        at_.correction[i] += c;
        call_.y[i] += c;
        call_.yprime[i] += c / hl();
    }
}

void StiffStep::estimate_rate(double change)
{
    const double before = std::max(s_.dprev, smallest * std::max(change, 1.0));
    s_.rate = std::max(rate_kept * s_.rate, change / before);
}

// Whether what the next correction would be is within the tolerance. A single correction tells no rate, and that of an
// earlier step holds only as long as its matrix does, and its Jacobian.
bool StiffStep::has_converged(double change) const
{
    const double remaining = correction_weight * change * std::min(1.0, rate_margin * s_.rate);
    return remaining <= 1.0 && (s_.iteration > 0 || !(s_.new_matrix || uses_old_jacobian()));
}

StiffRequest StiffStep::give_up_iteration(StepEnding reason)
{
    bool is_outdated = !s_.new_matrix;
    if (KeptJacobian* const jacobian = call_.jacobian) {
        is_outdated = is_outdated || jacobian->is_old;
        jacobian->is_good = jacobian->is_old = false;
    }
    if (reason == StepEnding::no_convergence && is_outdated && !s_.functional) return predict(true);
    return shorten(reason);
}

StiffRequest StiffStep::shorten(StepEnding reason)
{
    retreat();
    ++s_.nfi;
    s_.trouble += trouble_per_failure;
    if (reason == StepEnding::stopped) return end(reason);
    if (std::fabs(s_.h) <= 1.00001 * shortest()) return end(StepEnding::no_convergence);
    if (s_.nfi == most_failed_iterations) return end(reason);
    limit_and_rescale(0.25, s_.order);
    return begin();
}

// ---- The local error ----

StiffRequest StiffStep::test_error()
{
    const double error = norm(at_.correction) / (test()[1] * s_.l0);
    const bool is_accepted = error <= 1.0 || (std::isfinite(error) && is_at_jump());
    if (!is_accepted) return reject(error);
    if (s_.enlarging && enlarge_first_step(error)) return begin();
    s_.enlarging = FALSE;
    return accept(error);
}

// Where f jumps by large amounts, even the shortest step may not pass the test. It leads on all the same, unless the
// solution was moving fast already, as before a pole.
bool StiffStep::is_at_jump() const
{
    return s_.restarts > 1 && std::fabs(s_.h) <= 1.00001 * shortest() && norm(history_.column(1)) <= negligible;
}

// The size of the first step was a guess on the safe side.
bool StiffStep::enlarge_first_step(double error)
{
    const double most = s_.constants[2];
    if (s_.rho_max != most || same_order(error).ratio < most) return false;
    const double h = std::fabs(s_.h);
    if (!(h < s_.first_bound)) return false;
    retreat();
    s_.rho_max = most;
    const bool reaches_bound = most * h >= s_.first_bound;
    s_.enlarging = !reaches_bound;
    limit_and_rescale(reaches_bound ? s_.first_bound / h : most, s_.order);
    return true;
}

StiffRequest StiffStep::reject(double error)
{
    retreat();
    s_.enlarging = FALSE;
    s_.trouble += ++s_.efail;
    if (std::fabs(s_.h) <= 1.00001 * shortest() || s_.efail == most_failed_tests) return end(StepEnding::error_tests);
    choose_next(error, false);
    return begin();
}

StiffRequest StiffStep::accept(double error)
{
    s_.efail = s_.nfi = 0;
    s_.order_last = s_.order;
    s_.hu = s_.h;
    count(s_.n_steps);
    history_.correct(weights_of_order(), s_.order, at_.correction);

    const double in_test = -1.0 / (test()[1] * s_.l0);
    const bool may_raise = s_.order < s_.qmax;
    --s_.nwait;
    if (s_.nwait == 1 && may_raise) {
        // The change from this correction to the next one will tell the error of the next higher order.
        double* const kept = history_.column(s_.qmax);
        for (std::ptrdiff_t i = 0; i < n_; ++i) kept[i] = at_.correction[i] / hl();
    } else {
        if (error <= no_error) limit_growth();
        choose_next(error, may_raise && s_.nwait == 0);
    }
    s_.rho_max = s_.constants[1];
    for (std::ptrdiff_t i = 0; i < n_; ++i) at_.correction[i] *= in_test;  // as the interpolation takes it
    return end(StepEnding::success);
}

// ---- The next order and step size ----

// While nothing happens, errors don't tell how long that lasts, and steps that grow tenfold could pass over a day after
// a night. Once they are as long as a first step may be, they only double.
void StiffStep::limit_growth()
{
    s_.rho_max = std::clamp(s_.first_bound / std::fabs(s_.h), s_.constants[0], s_.rho_max);
}

StiffStep::Choice StiffStep::choice(double error, Integer order, double caution) const
{
    return {error * (order + 1), 1.0 / (caution * std::pow(error, 1.0 / (order + 1)) + caution * 1e-6)};
}

StiffStep::Choice StiffStep::same_order(double error) const { return choice(error, s_.order, s_.constants[3]); }

StiffStep::Choice StiffStep::lower_order() const
{
    return choice(norm(history_.column(s_.order)) / test()[0], s_.order - 1, s_.constants[4]);
}

StiffStep::Choice StiffStep::higher_order() const
{
    const double *const kept = history_.column(s_.qmax), step = hl();
    double* const change = at_.residual;
    for (std::ptrdiff_t i = 0; i < n_; ++i) change[i] = at_.correction[i] - step * kept[i];
    return choice(norm(change) / (test()[2] * s_.l0), s_.order + 1, s_.constants[5]);
}

void StiffStep::choose_next(double error, bool may_raise)
{
    const Integer q = s_.order;
    const bool failed = s_.efail > 0;
    const double most_after_failures = s_.efail > 1 ? 0.2 : 1.0;
    const Choice same = same_order(error);
    const Choice lower = q > 1 ? lower_order() : same;
    if (same.error > lower.error) {
        double ratio = lower.ratio;
        if (failed || s_.nwait > 0) ratio = std::min(ratio, most_after_failures);
        set_order(q - 1);
        return limit_and_rescale(ratio, q);
    }
    if (q > 1 && !failed && s_.nwait > 0) return;

    if (may_raise) {
        const Choice higher = higher_order();
        bool promising = higher.error < 0.5 * same.error;
        if (q > 1) {
            const double two_lower =
                q > 2 ? (q - 1) * norm(history_.column(q - 1)) / tables_.test[q - 2][0] : lower.error;
            promising = higher.error < same.error && same.error < std::max(lower.error, two_lower);
        }
        if (promising && higher.ratio > same.ratio) {
            if (higher.ratio < 1.1) {
                s_.nwait = 3;
                return;
            }
            const double factor = weights_of_order()[q] / ((q + 1) * s_.l0);
            double* const next = history_.column(q + 1);
            for (std::ptrdiff_t i = 0; i < n_; ++i) next[i] = factor * at_.correction[i];
            set_order(q + 1);
            return limit_and_rescale(higher.ratio, q + 1);
        }
    }
    if (!failed && same.ratio < 1.1) {
        if (s_.nwait == 0) s_.nwait = 3;
        return;
    }
    limit_and_rescale(failed ? std::min(same.ratio, most_after_failures) : same.ratio, q);
}

void StiffStep::set_order(Integer order)
{
    s_.order = order;
    const double l0 = weights_of_order()[0];
    s_.kappa *= l0 / s_.l0;
    s_.l0 = l0;
}

void StiffStep::limit_and_rescale(double ratio, Integer last_column)
{
    const double h = std::fabs(s_.h), least = shortest() / h;
    if (!(ratio >= least)) ratio = least;
    ratio = std::min(ratio, s_.rho_max);
    rescale(ratio / std::max(1.0, h * ratio / s_.hmax), last_column);
}

void StiffStep::rescale(double ratio, Integer last_column)
{
    history_.rescale(ratio, std::max(last_column, s_.order));
    s_.h *= ratio;
    s_.kappa *= ratio;
    s_.nwait = s_.order + 1;
    s_.aims_at_tcrit = FALSE;
}

void StiffStep::set_size(double h)
{
    // Scales the columns of the last step's order, too: it may have been higher, and they still serve the
    // interpolation.
    rescale(h / s_.h, s_.order_last);
    s_.h = h;
}

}  // namespace xel::ode
