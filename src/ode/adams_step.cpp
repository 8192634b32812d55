/*
 * Carries one step through as a chain of requests: begin and go_on each run until slopes are
 * needed at t and return which, so what has to outlast a return stands in c_, trial_, start_ and
 * the columns. attempt predicts, judge tests the error and either corrects or rejects, and finish
 * updates the differences and picks the next order and size. reject undoes the prediction and
 * attempts again within the same call. Columns 1 to k hold the differences, k + 1 and k + 2 serve
 * the error estimates, and 15 and 16 hold rounding errors when plain sums won't do.
 */
#include "ode/adams_step.hpp"

#include <utility>

#include "frame/machine.hpp"

namespace xel::ode {
namespace {

// At this order columns k + 1 and k + 2 are 13 and 14, just below the two for rounding errors, and
// choose_order reads gamma_star[12], its last element. A higher limit needs room in both.
constexpr Integer highest_order = 12;
constexpr Integer failures_to_restart = 3;  // of one step: by then the differences no longer fit the solution
constexpr double four_eps = 4.0 * precision;

// The error of order k is gamma_star[k] times h and the difference of order k.
constexpr double gamma_star[] = {0.5,     0.0833,  0.0417,  0.0264,  0.0188,  0.0143, 0.0114,
                                 0.00936, 0.00789, 0.00679, 0.00592, 0.00524, 0.00468};

double signed_like(double size, double h) { return h > 0.0 ? size : -size; }

}  // namespace

// At t = 0 any step counts as long enough in relation to t, even one that has vanished.
bool AdamsStep::is_too_short(double h) const
{
    // The first comparison is negated so that a step that is not a number counts as too short as
    // well.
    return !(std::fabs(h) >= four_eps * std::fabs(now_.t)) || std::fabs(h) < smallest || now_.t + h == now_.t;
}

AdamsRequest AdamsStep::begin(double& t)
{
    // Stays set on both early returns; with none as the answer it is all that tells a crash from a
    // complete step.
    now_.crashed = TRUE;
    if (is_too_short(now_.h)) {
        now_.h = signed_like(std::max(four_eps * std::fabs(now_.t), smallest), now_.h);
        return AdamsRequest::none;
    }
    trial_.half_eps = 0.5 * now_.eps;
    trial_.round_err = c_.two_eps * norm_of_error(at_.y);
    const bool drowns_in_rounding = !(trial_.round_err <= trial_.half_eps);
    if (drowns_in_rounding) {
        // Half of the new tolerance lies just above round_err, so that a second call with the same
        // y and weights passes the test. With round_err = 1e-10, an eps of 1e-10 becomes a little
        // more than 2e-10.
        now_.eps = 2.0 * trial_.round_err * (1.0 + four_eps);
        return AdamsRequest::none;
    }
    now_.crashed = FALSE;
    // choose_coefficients reads these three but never sets them: at order 1 it computes no gcoef
    // at all.
    c_.gcoef[0] = 1.0;
    c_.gcoef[1] = 0.5;
    c_.sigma[0] = 1.0;
    trial_.ifail = 0;
    if (!c_.start) return attempt(t);

    // At order 1 the only difference is the slope itself. The second column must be zero because
    // predict moves it to column 3, where finish subtracts it.
    std::copy_n(at_.yp, at_.n, column(1));
    std::fill_n(column(2), at_.n, 0.0);
    t = now_.t;
    return start_estimate().begin(t, now_.t + now_.h);
}

AdamsStart AdamsStep::start_estimate() const
{
    // Made anew for each request, which works because its progress is kept in start_. Columns 3 to
    // 6 are free as scratch: the first step has order 1, and predict fills column 3 before it is
    // read.
    return {static_cast<Integer>(at_.n),
            {at_.y, at_.yp, at_.weights, column(3), column(4), column(5), column(6)},
            1,
            precision,
            std::sqrt(1.0 / smallest),
            start_};
}

AdamsRequest AdamsStep::go_on(AdamsRequest answered, double& t)
{
    switch (answered) {
        case AdamsRequest::start_slopes:
        case AdamsRequest::start_perturbed:
        case AdamsRequest::start_moved: {
            const AdamsRequest next = start_estimate().go_on(answered, t, now_.h);
            if (next != AdamsRequest::none) return next;
            start_method();
            return attempt(t);
        }
        case AdamsRequest::predicted_slopes:
            return judge(t);
        default:
            // Only the corrected slopes arrive here. They are tested before finish, which would
            // mix them into every difference.
            if (!has_finite_slopes()) return take_back(t);
            finish();
            return AdamsRequest::none;
    }
}

void AdamsStep::start_method()
{
    // No step has size 0, so the first attempt finds its size changed and computes all
    // coefficients.
    c_.hold = 0.0;
    c_.k = 1;
    c_.k_last = c_.k_coef = 0;
    c_.start = FALSE;
    c_.start_phase = TRUE;
    // Near the limit of accuracy the rounding errors of the sums are carried along; elsewhere plain sums do.
    c_.plain_sum = trial_.half_eps > 100.0 * trial_.round_err;
    if (!c_.plain_sum) std::fill_n(column(15), at_.n, 0.0);
}

AdamsRequest AdamsStep::attempt(double& t)
{
    choose_coefficients();
    predict();
    // reject returns to this t; subtracting h again could miss it by a rounding error.
    c_.xold = now_.t;
    now_.t += now_.h;
    trial_.abs_h = std::fabs(now_.h);
    t = now_.t;
    return AdamsRequest::predicted_slopes;
}

// ---- Coefficients ----

// The coefficients change with the order and with the steps before; as long as the step size stays, most of them do.
void AdamsStep::choose_coefficients()
{
    const Integer k = c_.k;
    if (now_.h != c_.hold) c_.n_same = 0;
    // Counts the steps of equal size, this one included, up to k_last + 1. Coefficients below
    // index n_same - 1 keep their values; once the count exceeds k, all of them do.
    if (c_.n_same <= c_.k_last) ++c_.n_same;
    const Integer same = c_.n_same;
    if (k < same) return;

    c_.beta[same - 1] = 1.0;
    c_.alpha[same - 1] = 1.0 / same;
    c_.sigma[same] = 1.0;
    // psi[i - 1] is the sum of the latest i step sizes. Here sum is already the new one, and the
    // loop swaps it for the old one, which the next sum needs. After steps of size 1, a step of 2
    // at order 2 gives psi = 2, 3, beta[1] = 2 / 1 and alpha[1] = 2 / 3.
    double sum = now_.h * same;
    for (Integer i = same; i < k; ++i) {
        const double before = std::exchange(c_.psi[i - 1], sum);
        c_.beta[i] = c_.beta[i - 1] * sum / before;
        sum = before + now_.h;
        c_.alpha[i] = now_.h / sum;
        c_.sigma[i + 1] = (i + 1) * c_.alpha[i] * c_.sigma[i];
    }
    c_.psi[k - 1] = sum;

    if (same == 1) {
        begin_step_size();
    } else {
        if (k > c_.k_coef) raise_order();
        const Integer rest = k + 1 - same;
        // q has to rise, since each element needs its neighbour as it was before this update. v is
        // kept for the next step of this size, while w is used up below.
        for (Integer q = 0; q < rest; ++q) c_.w[q] = c_.v[q] -= c_.alpha[same - 1] * c_.v[q + 1];
        c_.gcoef[same] = c_.w[0];
        if (rest != 1) {
            c_.gi_count = same;
            c_.g_interp[same - 1] = c_.w[1];
        }
        c_.w[rest] = c_.v[rest];
        // After a fall of the order this pass leaves out the next element of v. The note lets
        // raise_order make up for the updates missed from here on.
        if (k < c_.k_last) c_.v_pending[c_.v_count++] = rest + 2;
    }
    c_.k_coef = k;
    // Each pass is one element shorter and leaves its result in w[0]. With equal steps at order 2,
    // w starts as 1/2, 1/6 and alpha[1] is 1/2, so gcoef[2] = 1/2 - 1/12 = 5/12.
    for (Integer i = same + 1; i <= k; ++i) {
        for (Integer q = 0; q < k + 1 - i; ++q) c_.w[q] -= c_.alpha[i - 1] * c_.w[q + 1];
        c_.gcoef[i] = c_.w[0];
    }
}

void AdamsStep::begin_step_size()
{
    for (Integer q = 0; q < c_.k; ++q) c_.v[q] = c_.w[q] = 1.0 / ((q + 1.0) * (q + 2.0));
    // Notes of missed updates belong to the old step size and mean nothing for the new v.
    c_.v_count = 0;
    c_.gi_count = c_.k > 1;
    if (c_.k > 1) c_.g_interp[0] = c_.w[1];
}

// Brings v up to an order for which it has not been computed at this step size.
void AdamsStep::raise_order()
{
    const Integer k = c_.k;
    Integer first = 1;
    if (c_.v_count > 0) {
        first = k + 1 - c_.v_pending[--c_.v_count];
    } else {
        c_.v[k - 1] = c_.w[k - 1] = 1.0 / (k * (k + 1.0));
        if (k == 2) {
            c_.gi_count = 1;
            c_.g_interp[0] = c_.w[1];
        }
    }
    // The update with alpha[n_same - 1] is left to choose_coefficients, which makes it for all
    // elements right after this.
    const Integer last = c_.n_same - 2;
    // j must rise: each element is updated with the one that the pass before has just brought up
    // to date.
    for (Integer j = first; j <= last; ++j) {
        const Integer i = k - j - 1;
        c_.w[i] = c_.v[i] -= c_.alpha[j] * c_.v[i + 1];
    }
    if (first <= last && k - last == 2) {
        c_.gi_count = c_.n_same - 1;
        c_.g_interp[c_.gi_count - 1] = c_.w[1];
    }
}

// ---- Prediction ----

void AdamsStep::predict()
{
    const std::ptrdiff_t n = at_.n;
    const Integer k = c_.k;
    ++c_.n_attempts;
    const double *const y = at_.y, h = now_.h;
    double* const p = at_.predicted;
    // Saves the difference of the last step, from which finish forms the next higher one; the
    // zeros that replace it start the sums below.
    std::copy_n(column(k + 1), n, column(k + 2));
    std::fill_n(column(k + 1), n, 0.0);
    std::fill_n(p, n, 0.0);
    // Runs downwards because each column adds the sum already formed in the next. In the end
    // column 1 holds the slopes predicted for the new t, which judge compares with those of f.
    for (Integer i = k; i > 0; --i) {
        double *const phi = column(i), *const next = column(i + 1);
        const double beta = i > c_.n_same ? c_.beta[i - 1] : 1.0, g = c_.gcoef[i - 1];
#pragma GCC ivdep
        for (std::ptrdiff_t l = 0; l < n; ++l) {
            const double difference = beta * phi[l];
            p[l] += g * difference;
            phi[l] = difference + next[l];
        }
    }
    if (c_.plain_sum) {
#pragma GCC ivdep
        for (std::ptrdiff_t l = 0; l < n; ++l) p[l] = y[l] + h * p[l];
        return;
    }
    const double* const lost = column(15);
    double* const lost_now = column(16);
    for (std::ptrdiff_t l = 0; l < n; ++l) {
        // Takes off what rounding added in the step before, then notes what it adds now. The new
        // error goes to column 16, as column 15 is still needed if this attempt is rejected.
        const double change = h * p[l] - lost[l];
        p[l] = y[l] + change;
        lost_now[l] = (p[l] - y[l]) - change;
    }
}

// ---- The local error ----

double AdamsStep::norm_of_error(const double v[]) const
{
    double sum = 0.0;
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
        const double part = v[l] / at_.weights[l];
        sum += part * part;
    }
    // The root of the sum, not of the mean: four components with errors of half a weight each make
    // 1, so eps limits the vector as a whole.
    return std::sqrt(sum);
}

AdamsRequest AdamsStep::judge(double& t)
{
    const Integer k = c_.k;
    // At order 1 the maximum only keeps the column number valid; the sums for lower orders are
    // then not used.
    const double *const phi = column(1), *const phi_k = column(k), *const phi_km1 = column(std::max(k - 1, 1));
    double at_k = 0.0, at_km1 = 0.0, at_km2 = 0.0;
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
        const double inverse = 1.0 / at_.weights[l], change = at_.yp[l] - phi[l];
        const double e0 = change * inverse, e1 = (phi_k[l] + change) * inverse, e2 = (phi_km1[l] + change) * inverse;
        at_k += e0 * e0;
        at_km1 += e1 * e1;
        at_km2 += e2 * e2;
    }
    const double h = trial_.abs_h, size = h * std::sqrt(at_k);
    // This decides on the step and uses the coefficients of the actual step sizes. The estimates
    // below, with sigma and gamma_star, serve to compare orders.
    const double error = size * (c_.gcoef[k - 1] - c_.gcoef[k]);
    trial_.err_k = size * c_.sigma[k] * gamma_star[k - 1];
    trial_.err_km1 = k > 1 ? h * c_.sigma[k - 1] * gamma_star[k - 2] * std::sqrt(at_km1) : 0.0;
    const double err_km2 = k > 2 ? h * c_.sigma[k - 2] * gamma_star[k - 3] * std::sqrt(at_km2) : 0.0;
    trial_.k_new = lower_order_does(err_km2) ? k - 1 : k;

    // Negated so that an error that is not a number, as from slopes that are not finite, rejects
    // the step too.
    if (!(error <= now_.eps)) return reject(t);
    correct();
    t = now_.t;
    return AdamsRequest::corrected_slopes;
}

// Whether the lower order does as well. Two estimates confirm each other; order 1 has only one, which must be clearly
// better.
bool AdamsStep::lower_order_does(double err_km2) const
{
    if (c_.k > 2) return std::max(trial_.err_km1, err_km2) <= trial_.err_k;
    return c_.k == 2 && trial_.err_km1 <= 0.5 * trial_.err_k;
}

void AdamsStep::correct()
{
    c_.k_last = c_.k;
    c_.hold = now_.h;
    count(now_.succeeded);
    const double factor = now_.h * c_.gcoef[c_.k], *const yp = at_.yp, *const phi = column(1);
    double *const y = at_.y, *const p = at_.predicted;
    if (c_.plain_sum) {
#pragma GCC ivdep
        for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
            const double corrected = p[l] + factor * (yp[l] - phi[l]);
            // predicted now keeps the old y, from which take_back restores it if the corrected
            // slopes aren't finite.
            p[l] = y[l];
            y[l] = corrected;
        }
        return;
    }
    double* const lost = column(15);
    const double* const lost_now = column(16);
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
        const double change = factor * (yp[l] - phi[l]) - lost_now[l], corrected = p[l] + change;
        lost[l] = (corrected - p[l]) - change;
        p[l] = y[l];
        y[l] = corrected;
    }
}

bool AdamsStep::has_finite_slopes() const
{
    return std::isfinite(largest_of(at_.n, [this](std::ptrdiff_t l) { return at_.yp[l]; }));
}

// Gives up a step whose solution has no finite slopes: the integration could not go on from there.
AdamsRequest AdamsStep::take_back(double& t)
{
    --now_.succeeded;
    std::copy_n(at_.predicted, at_.n, at_.y);
    return reject(t);
}

AdamsRequest AdamsStep::reject(double& t)
{
    count(now_.failed);
    c_.start_phase = FALSE;
    now_.t = c_.xold;
    const Integer k = c_.k;
    // Undoes predict, upwards this time, since each column needs the next one still summed. n_same
    // must still have the value that predict used, so it is cleared only afterwards.
    for (Integer i = 1; i <= k; ++i) {
        double* const phi = column(i);
        const double* const next = column(i + 1);
        const double beta = i > c_.n_same ? c_.beta[i - 1] : 1.0;
        for (std::ptrdiff_t l = 0; l < at_.n; ++l) phi[l] = (phi[l] - next[l]) / beta;
    }
    // Gets the earlier sums of step sizes back, so h must still be that of the failed step: psi =
    // 2, 3 with h = 2 gives 1. The last sum is lost, but the next attempt, of no higher order,
    // doesn't read it.
    for (Integer i = 1; i < k; ++i) c_.psi[i - 1] = c_.psi[i] - now_.h;

    ++trial_.ifail;
    double factor = 0.5;
    const bool has_slopes = has_finite_slopes();
    // Next to where f ends, only steps that change y by less than its last digit succeed: plain sums would stand still.
    if (!has_slopes && std::exchange(c_.plain_sum, FALSE)) std::fill_n(column(15), at_.n, 0.0);
    // At order 1 the error is proportional to the square of the step.
    const bool needs_less_than_half = has_slopes && trial_.half_eps < 0.25 * trial_.err_k;
    // With err_k at 100 times half_eps the factor is 0.1, which brings the error down to about
    // half_eps.
    if (trial_.ifail > failures_to_restart && needs_less_than_half) factor = std::sqrt(trial_.half_eps / trial_.err_k);
    c_.k = trial_.ifail >= failures_to_restart ? 1 : trial_.k_new;
    now_.h *= factor;
    // Comparing h with hold isn't enough: a step doubled from 0.1 to 0.2 and halved here equals
    // hold again, though the coefficients are those for 0.2.
    c_.n_same = 0;
    if (!is_too_short(now_.h)) return attempt(t);

    now_.crashed = TRUE;
    now_.h = signed_like(std::max(four_eps * std::fabs(now_.t), smallest), now_.h);
    now_.eps *= 2.0;
    std::copy_n(column(1), at_.n, at_.yp);  // the slopes where the integration stands, not where it failed
    return AdamsRequest::none;
}

// ---- The next order and step size ----

void AdamsStep::finish()
{
    const Integer k = c_.k;
    const double* const yp = at_.yp;
    double *const first = column(1), *const newest = column(k + 1), *const beyond = column(k + 2);
#pragma GCC ivdep
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
        newest[l] = yp[l] - first[l];
        // beyond still holds the difference saved by predict, and becomes the one from which
        // choose_order estimates the error of order k + 1.
        beyond[l] = newest[l] - beyond[l];
    }
    for (Integer i = 1; i <= k; ++i) {
        double* const phi = column(i);
#pragma GCC ivdep
        // Turns the predicted differences into those at the new point; column 1 becomes yp. The
        // loop above has to come first, as it needs column 1 as predicted.
        for (std::ptrdiff_t l = 0; l < at_.n; ++l) phi[l] += newest[l];
    }

    if (trial_.k_new < k || k == highest_order) c_.start_phase = FALSE;
    const Next next = choose_order();
    c_.k = next.order;
    const double h = now_.h, allowed = trial_.half_eps;
    // The error of order k grows with the power k + 1 of the step: at order 3 a double step has 16
    // times the error.
    const double error_of_double_step = next.error * std::ldexp(1.0, next.order + 1);
    if (c_.start_phase || allowed >= error_of_double_step) {
        now_.h = 2.0 * h;
    } else if (!(allowed >= next.error)) {
        // At order 1, an allowed error of 0.64 times the estimate gives a ratio of 0.8. The limit
        // of 0.9 makes any reduction a marked one, as each change of size costs new coefficients.
        const double ratio = std::pow(allowed / next.error, 1.0 / (next.order + 1));
        const double shorter = trial_.abs_h * std::max(0.5, std::min(0.9, ratio));
        now_.h = signed_like(std::max(shorter, four_eps * std::fabs(now_.t)), h);
    }
}

AdamsStep::Next AdamsStep::choose_order() const
{
    const Integer k = c_.k;
    const double err_k = trial_.err_k, err_km1 = trial_.err_km1;
    // The error of 0 is never weighed: in the start phase finish doubles the step whatever it is.
    if (c_.start_phase) return {k + 1, 0.0};
    if (trial_.k_new < k) return {k - 1, err_km1};
    // The error of the next higher order can be told after k + 1 equal steps.
    if (k + 1 > c_.n_same) return {k, err_k};

    // No sigma is needed here, as it is 1 after so many equal steps.
    const double err_kp1 = trial_.abs_h * gamma_star[k] * norm_of_error(column(k + 2));
    if (k == 1) return err_kp1 < 0.5 * err_k ? Next{k + 1, err_kp1} : Next{k, err_k};
    if (err_km1 <= std::min(err_k, err_kp1)) return {k - 1, err_km1};
    if (err_kp1 < err_k && k != highest_order) return {k + 1, err_kp1};
    return {k, err_k};
}

}  // namespace xel::ode
