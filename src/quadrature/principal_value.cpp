/*
 * Integrates f(x) / (x - c) over a range that may contain c. The entry point checks the arguments
 * and passes a callback to integrate_adaptively. That callback tries the rule on the whole range
 * and bisects only if this is not accurate enough. Away from c the rule is Gauss-Kronrod on the
 * weighted integrand; near c only f is sampled and the weight is integrated analytically.
 */
#include "quadrature/principal_value.hpp"

#include "quadrature/chebyshev.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

struct PrincipalValueProblem : PlainProblem {
    PrincipalValueProblem(Integrand& integrand, double pole) : f(integrand), c(pole) {}
    Estimate operator()(double a, double b, Integer) { return apply_principal_value_rule(f, a, b, c); }

    // Where to bisect: not at c, nor so that c is near the end of a half.
    double split(double begin, double end) const
    {
        // For [0, 1] and c = 0.5 this gives 0.75, so c stays well inside the left half. A cut at c
        // would make the logarithm in the rule infinite.
        const double middle = 0.5 * (begin + end);
        if (begin < c && c <= middle) return 0.5 * (c + end);
        if (middle < c && c < end) return 0.5 * (begin + c);
        return middle;
    }
    static bool rounding_errors(Integer fruitless, Integer harmful) { return fruitless >= 6 && harmful > 20; }

    Integrand& f;
    double c;
};

}  // namespace

Estimate apply_principal_value_rule(Integrand& f, double a, double b, double c)
{
    const double pole = (2.0 * c - b - a) / (b - a);  // as [a, b] becomes [-1, 1]
    // On [0, 2], c = 2.05 gives 1.05 and the Chebyshev branch, c = 3 gives 2 and Kronrod. The
    // negation sends NaN to Kronrod too.
    if (!(std::abs(pole) < 1.1)) {
        const auto weighted = [&](double x) {
            const double value = f(x);
            return value * (1.0 / (x - c));
        };
        return apply_rule(kronrod_15, weighted, a, b);
    }

    const auto [low, high] = chebyshev_series([&](double x, double) { return f(x); }, a, b);
    // The principal values of the integrals of T_n(t) / (t - pole), by recurrence.
    double moment = std::log(std::abs((1.0 - pole) / (1.0 + pole))), next = 2.0 + pole * moment;
    // No factor for the length of [a, b] is needed, since dx / (x - c) equals dt / (t - pole).
    double low_sum = 0.0, high_sum = 0.0;
    for (int n = 0; n <= 24; ++n) {
        if (n <= 12) low_sum += low[n] * moment;
        high_sum += high[n] * moment;
        double after_next = 2.0 * pole * next - moment;
        // Twice the integral of T_(n+1), which vanishes for even n.
        if (n % 2 == 1) after_next -= 4.0 / (n * (n + 2.0));
        moment = next;
        next = after_next;
    }
    const double error = std::abs(high_sum - low_sum);
    return {high_sum, error, 0.0, error};
}

Outcome integrate_principal_value(Integrand& f, double a, double b, double c, Tolerance tolerance, Subintervals& list)
{
    const double lower = std::min(a, b), upper = std::max(a, b);
    PrincipalValueProblem problem(f, c);
    const Estimate whole = problem(lower, upper, 0);
    list.add(lower, upper, whole);

    // Two digits at least: the weight may hide how little the rule knows.
    const double size = std::abs(whole.integral);
    // An integral of exactly 0 fails here and leads to bisection.
    const bool accurate = std::isfinite(size) && whole.error < 0.01 * size && whole.error < tolerance.bound(size);
    Outcome outcome{whole.integral, whole.error, accurate ? Ending::success : Ending::too_few_subintervals};
    if (accurate || list.full()) list.show_range(a, b);
    else outcome = bisect_until_met(problem, tolerance, list);

    // The rule needs ascending ends, so a reversed range gets its sign only here; the integrals in
    // the list keep theirs.
    if (a > b) outcome.integral = -outcome.integral;
    return outcome;
}

void integrate_principal_value(const AdaptiveCall& call, Integrand f, double a, double b, double c)
{
    if (!call.accepts_limit() || !call.accepts_ends(a, b)) return;
    if (c == a) return call.report.error<XE_2_REAL_ARG_EQ>("c", c, "a", a, "c", "a");
    if (c == b) return call.report.error<XE_2_REAL_ARG_EQ>("c", c, "b", b, "c", "b");
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        return integrate_principal_value(f, a, b, c, tolerance, list);
    });
}

}  // namespace xel::quadrature
