/*
 * Integrates f times cos(omega x) or sin(omega x) adaptively. Both entry points wrap a rule in a
 * problem that works with |omega|, hand it to the extrapolating integrator and put the sign back
 * afterwards. The rule picks its method by the length of the subinterval: short ones get a Kronrod
 * rule on the weighted integrand, long ones a Chebyshev series of f alone, whose coefficients are
 * combined with moments that a shared table keeps by level.
 */
#include "quadrature/trigonometric.hpp"

#include <utility>

#include "quadrature/chebyshev.hpp"
#include "quadrature/extrapolation.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

struct TrigonometricProblem : ExtrapolationProblem {
    static constexpr bool trusts_saturated_estimate = true;
    static constexpr bool equal_error_diverges = true;
    static constexpr bool sees_ends_at_first = true;
    // The moments take care of long subintervals; what extrapolation can remove are errors of the plain rule.
    bool suits_extrapolation(double length) const { return rule.is_plain(length); }
    Estimate operator()(double a, double b, Integer level) { return rule(a, b, level); }

    TrigonometricRule rule;
};

}  // namespace

double trigonometric_weight(double x, double omega, Trig trig)
{
    return trig == Trig::cosine ? std::cos(omega * x) : std::sin(omega * x);
}

const double* MomentTable::row(Integer level, double theta)
{
    // Stored rows are returned without a look at theta, so a table must stay with one |omega| and
    // one length of the whole range.
    if (level < used_) return moments_ + level * width;
    const bool has_a_row = level == used_ && used_ < rows_ - 1;
    // With 21 rows, levels 0 .. 19 get their own in turn; deeper ones overwrite row 20, and the
    // exchange spares the work when the same level asks again.
    double* const row = moments_ + (has_a_row ? level : rows_ - 1) * width;
    if (has_a_row) ++used_;
    else if (std::exchange(last_level_, level) == level) return row;
    trigonometric_moments(theta, row);
    return row;
}

Estimate TrigonometricRule::operator()(double a, double b, Integer level) const
{
    // For omega = 10, a length of 0.5 gives 2.5 and takes the series; 0.25 gives 1.25 and takes
    // the plain rule.
    if (is_plain(b - a)) {
        const auto weighted = [this](double x) {
            const double value = f(x);
            return value * trigonometric_weight(x, omega, trig);
        };
        return apply_rule(kronrod_15, weighted, a, b);
    }

    const double middle = 0.5 * (b + a), half = 0.5 * (b - a);
    const double* const moment = moments.row(level, omega * half);
    const auto [p, q] = chebyshev_series([&](double x, double) { return f(x); }, a, b);

    // The even terms belong to the cosine around the middle, the odd ones to the sine. The error is that of the series
    // of degree 12, coefficient by coefficient, less the first that it lacks.
    double integral[2] = {}, error[2] = {}, magnitude = 0.0;
    for (int n = 0; n <= 24; ++n) {
        integral[n % 2] += q[n] * moment[n];
        if (n != 13) error[n % 2] += std::abs((n <= 12 ? p[n] - q[n] : q[n]) * moment[n]);
        magnitude += std::abs(q[n]);
    }

    // With x = middle + half t and theta = omega half, cos(omega x) = cos(omega middle) cos(theta
    // t) - sin(omega middle) sin(theta t); the sine splits alike, with a plus.
    const double c = half * std::cos(middle * omega), s = half * std::sin(middle * omega);
    const bool cosine = trig == Trig::cosine;
    return {cosine ? c * integral[0] - s * integral[1] : c * integral[1] + s * integral[0],
            cosine ? std::abs(c * error[0]) + std::abs(s * error[1]) : std::abs(c * error[1]) + std::abs(s * error[0]),
            std::abs(half) * magnitude, no_estimate};
}

Outcome integrate_trigonometric(Integrand& f, double a, double b, double omega, Trig trig, MomentTable& moments,
                                Tolerance tolerance, Subintervals& list)
{
    TrigonometricProblem problem{{}, {f, std::abs(omega), trig, moments}};
    Outcome outcome = extrapolate_from_whole(problem, a, b, tolerance, list);
    // The sine is odd in omega and the cosine even, so only the sine needs its sign back; the
    // error estimate stays.
    if (trig == Trig::sine && omega < 0.0) outcome.integral = -outcome.integral;
    return outcome;
}

void integrate_trigonometric(const AdaptiveCall& call, Integrand f, double a, double b, double omega,
                             Xel_TrigWeight wt_func)
{
    if (!call.accepts_limit() || !call.accepts_ends(a, b) ||
        !call.report.one_of("wt_func", wt_func, {Xel_Cosine, Xel_Sine}))
        return;
    // These 525 doubles start uninitialised; with used at 0, a row is computed before it is read.
    MomentTable::Storage storage;
    MomentTable moments(storage);
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        TrigonometricProblem problem{{}, {f, std::abs(omega), trig_of(wt_func), moments}};
        Outcome outcome = extrapolate_with_layers(problem, f, a, b, tolerance, list);
        if (wt_func == Xel_Sine && omega < 0.0) outcome.integral = -outcome.integral;
        return outcome;
    });
}

}  // namespace xel::quadrature
