/*
 * Integrates a function times a weight that may be singular at both ends of the range. The range
 * is halved first, so that no subinterval touches both ends, and then bisected until the tolerance
 * is met. Where the rule uses moments, it integrates a Chebyshev series of the smooth part against
 * them; elsewhere it applies a Gauss-Kronrod rule to the whole product. The moments depend only on
 * the exponents and logarithms, so they are computed once and serve every subinterval.
 */
#include "quadrature/algebraic.hpp"

#include "quadrature/chebyshev.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

// The integral and the error of a series against moments, times a factor.
struct Product {
    // The series of degree 24 gives the integral, and its distance from that of degree 12 the
    // error. The factor may be negative, as the logarithm of a short length is.
    Product(const ChebyshevSeries& series, const double moment[25], double factor = 1.0)
    {
        double low = 0.0, high = 0.0;
        for (int n = 0; n <= 12; ++n) low += series.degree_12[n] * moment[n];
        for (int n = 0; n <= 24; ++n) high += series.degree_24[n] * moment[n];
        integral = high * factor;
        error = std::abs((high - low) * factor);
    }
    double integral, error;
};

struct AlgebraicProblem : PlainProblem {
    Estimate operator()(double begin, double end, Integer) const { return rule(begin, end); }
    // Bisections at an end of the range tell nothing about rounding errors: the rule there is another one than in
    // between, and so is its estimate of the error.
    bool informative(const Bisection& cut) const
    {
        return cut.begin != rule.weight.a && cut.end != rule.weight.b && cut.informative();
    }

    AlgebraicRule rule;
};

}  // namespace

// Integrals over -1 to 1 of (1 + t)^exponent T_n(t), and of the same times ln((1 + t) / 2), by
// recurrence. The exponent must exceed -1. For exponent 0: m[0] = 2, m[1] = 0 and m[2] = -(2 + 0)
// / (1 * 3) = -2/3.
EndMoments moments_of(const EndFactor& factor)
{
    EndMoments moments{};
    const double first = factor.exponent + 1.0, second = factor.exponent + 2.0, power = std::exp2(first);
    double *const m = moments.plain, *const l = moments.logarithmic;
    m[0] = power / first;
    m[1] = m[0] * factor.exponent / second;
    for (int n = 2; n < 25; ++n) m[n] = -(power + n * (n - second) * m[n - 1]) / ((n - 1) * (n + first));
    if (!factor.logarithm) return moments;
    // Builds on the finished plain moments. Without a logarithm these stay 0.
    l[0] = -m[0] / first;
    l[1] = -2.0 * power / (second * second) - l[0];
    for (int n = 2; n < 25; ++n)
        l[n] = -(n * (n - second) * l[n - 1] - n * m[n - 1] + (n - 1) * m[n]) / ((n - 1) * (n + first));
    return moments;
}

// Replacing t by -t changes the sign of the Chebyshev polynomials of odd degree only, so moments
// for a lower end serve an upper one.
EndMoments EndMoments::mirrored() const
{
    EndMoments result = *this;
    for (int n = 1; n < 25; n += 2) {
        result.plain[n] = -plain[n];
        result.logarithmic[n] = -logarithmic[n];
    }
    return result;
}

Estimate AlgebraicRule::operator()(double begin, double end) const
{
    if (!uses_moments(begin, end)) {
        const auto weighted = [this](double x) {
            const double value = f(x);
            return weight.times(value, x);
        };
        return apply_rule(kronrod_15, weighted, begin, end);
    }

    // The moments carry the factor of the near end; that of the far one belongs to the function.
    const bool at_lower = begin == weight.a && weight.lower.singular();
    const EndFactor &near = at_lower ? weight.lower : weight.upper, &far = at_lower ? weight.upper : weight.lower;
    const EndMoments& moments = at_lower ? lower : upper;
    const double half = 0.5 * (end - begin), middle = 0.5 * (end + begin);
    // From the middle to the far end; the offset of x from the middle then gives the distance from
    // x. In 0 to 1 with the subinterval 0 to 0.5, this is 0.75, and x = 0.4 with the offset 0.15
    // is 0.6 from the end.
    const double to_far_end = at_lower ? weight.b - middle : middle - weight.a;
    const auto smooth = [&](double x, double offset) {
        const double value = f(x);
        return far.times(value, at_lower ? to_far_end - offset : to_far_end + offset);
    };
    const ChebyshevSeries series = chebyshev_series(smooth, begin, end);

    // With x - a = half (1 + t) the near factor yields half^exponent, and dx another half. A half
    // of 0.25 and the exponent -0.5 give 0.25^0.5 = 0.5.
    const EndFactor scale{near.exponent + 1.0, false};
    const Product plain(series, moments.plain, near.logarithm ? std::log(end - begin) : 1.0);
    if (!near.logarithm) return {scale.times(plain.integral, half), scale.times(plain.error, half), 0.0, 0.0};
    // ln(x - a) = ln(end - begin) + ln((1 + t) / 2)
    const Product logarithmic(series, moments.logarithmic);
    return {scale.times(plain.integral + logarithmic.integral, half),
            scale.times(plain.error + logarithmic.error, half), 0.0, 0.0};
}

Outcome integrate_algebraic(Integrand& f, const AlgebraicWeight& weight, Tolerance tolerance, Subintervals& list)
{
    const EndMoments lower = moments_of(weight.lower), upper = moments_of(weight.upper).mirrored();
    AlgebraicProblem problem{{}, {f, weight, lower, upper}};
    const double middle = 0.5 * (weight.b + weight.a);
    // Halving before any test keeps the two singular ends apart, since the rule takes just one
    // factor into its moments.
    const Estimate left = with_known_error(problem(weight.a, middle, 0));
    const Estimate right = with_known_error(problem(middle, weight.b, 0));
    // The half with the larger error goes into the list first; with equal errors it is the left
    // one.
    if (left.error < right.error) {
        list.add(middle, weight.b, right);
        list.add(weight.a, middle, left);
    } else {
        list.add(weight.a, middle, left);
        list.add(middle, weight.b, right);
    }
    // Tested before the room: two halves that are good enough are a success even with a limit of
    // 2.
    if (tolerance.met_by(list.total(), list.total_error())) return {list.total(), list.total_error(), Ending::success};
    if (list.full()) return {list.total(), list.total_error(), Ending::too_few_subintervals};
    return bisect_until_met(problem, tolerance, list);
}

void integrate_algebraic(const AdaptiveCall& call, Integrand f, double a, double b, double alfa, double beta,
                         Xel_QuadWeight wt_func)
{
    const Report& report = call.report;
    // The first refusal reports and ends the chain. Two subintervals are the least because both
    // halves are stored at once, and exponents of -1 or less would make the integral of the weight
    // diverge.
    if (!call.accepts_limit(2) || !report.above("alfa", alfa, -1.0, "-1.0") ||
        !report.above("beta", beta, -1.0, "-1.0") || !report.above("b", b, "a", a) || !call.accepts_ends(a, b) ||
        !report.one_of("wt_func", wt_func, {Xel_Alg, Xel_Alg_loga, Xel_Alg_logb, Xel_Alg_loga_logb}))
        return;

    // Xel_Alg becomes 1 and the others follow, which relies on the check of wt_func above.
    const AlgebraicWeight weight(a, b, alfa, beta, wt_func - Xel_Alg + 1);
    // f is captured by reference, so that its count of evaluations is in the object
    // integrate_adaptively reads afterwards.
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        return integrate_algebraic(f, weight, tolerance, list);
    });
}

}  // namespace xel::quadrature
