/*
 * Makes Gauss rules from stored tables and applies them. A request for n points gets the largest
 * stored rule that has no more; the ending tells whether that was the full number. Each maker
 * clears the arrays, checks its parameters where it has conditions on them, finds its rule in the
 * table and maps the points to the range given by a and b. GaussRule chooses the maker by name;
 * integrate() sums with adjusted weights and turns the ending into a report.
 */
#include "quadrature/gauss_rules.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "quadrature/gauss_rules_tables.hpp"

namespace xel::quadrature {
namespace {

constexpr Integer most_points = std::end(stored_counts)[-1];

// The largest stored count that is at most npts, or 0.
Integer stored_count(Integer npts)
{
    // The counts must ascend, for this search and because most_points takes the last one as the
    // largest.
    const auto next = std::upper_bound(std::begin(stored_counts), std::end(stored_counts), npts);
    return next == std::begin(stored_counts) ? 0 : next[-1];
}

// The rule with count points in a table that has entries(n) of them for the rule with n points.
template <class Entries>
const RulePoint* find_rule(const RulePoint* table, Integer count, Entries entries)
{
    // The rules lie one after another in the order of stored_counts, so the entries of all smaller
    // rules are skipped. With count 0 this stops at once, and the callers then read no entry.
    for (const Integer n : stored_counts) {
        if (n >= count) break;
        table += entries(n);
    }
    return table;
}

void clear(RuleArrays rule)
{
    for (Integer i = 0; i < rule.size; ++i) rule.weights[i] = rule.abscissae[i] = 0.0;
}

RuleEnding ending_with(Integer count, RuleArrays rule)
{
    return count == rule.size && count > 0 ? RuleEnding::complete : RuleEnding::fewer_points;
}

// Places a rule that is symmetric about centre, from the outermost points inwards. scale(x) stretches nodes and
// weights.
template <class Scale>
RuleEnding place_symmetric(const RulePoint* table, double centre, Scale scale, RuleArrays rule)
{
    const Integer count = stored_count(rule.size);
    // Only half of a symmetric rule is stored: for 5 points 3 entries, which fill the places 0 and
    // 4, 1 and 3, and 2 alone.
    const RulePoint* const point = find_rule(table, count, [](Integer n) { return (n + 1) / 2; });
    for (Integer i = 0, j = count - 1; i <= j; ++i, --j) {
        const double offset = scale(point[i].node);
        rule.abscissae[i] = centre + offset;
        rule.abscissae[j] = centre - offset;
        rule.weights[i] = rule.weights[j] = scale(point[i].weight);
    }
    return ending_with(count, rule);
}

// Multiplies the weights of the count points by exp(-decay(x)), in logarithms, since the adjusted weights are large
// where the exponential underflows.
template <class Decay>
RuleEnding make_normal(Integer count, RuleArrays rule, Decay decay, RuleEnding ending)
{
    const double least = std::log(smallest);
    for (Integer i = 0; i < count; ++i) {
        const double logarithm = std::log(rule.weights[i]) - decay(rule.abscissae[i]);
        // An underflow replaces the ending passed in, even fewer_points.
        if (logarithm < least) ending = RuleEnding::underflow;
        rule.weights[i] = logarithm < least ? 0.0 : std::exp(logarithm);
    }
    return ending;
}

}  // namespace

RuleEnding make_legendre_rule(double a, double b, RuleArrays rule)
{
    clear(rule);
    // Where b < a this is negative, and so are the weights: the integral changes its sign as it
    // should.
    const double half_length = 0.5 * (b - a);
    return place_symmetric(
        legendre_rules, 0.5 * (a + b), [=](double x) { return half_length * x; }, rule);
}

RuleEnding make_rational_rule(double a, double b, RuleArrays rule)
{
    clear(rule);
    const double s = a + b;
    // Written so that a sum that is not a number is refused too.
    if (!(std::abs(s) > 0.0)) return RuleEnding::bad_parameters;

    const RuleEnding ending = make_legendre_rule(-1.0, 1.0, rule);
    for (Integer i = 0; i < rule.size; ++i) {
        // t runs from 0 to 2, and x = 2s / t - b from infinity, with the sign of s, to a. The
        // weight takes the factor |dx/dt| = 2|s| / t^2. With a = 1 and b = 1, t = 1 gives x = 3
        // and the factor 4.
        const double t = rule.abscissae[i] + 1.0;
        rule.weights[i] = 2.0 * rule.weights[i] * std::abs(s) / (t * t);
        rule.abscissae[i] = 2.0 * s / t - b;
    }
    return ending;
}

RuleEnding make_laguerre_rule(double a, double b, Weights kind, RuleArrays rule)
{
    clear(rule);
    if (!(std::abs(b) > 0.0)) return RuleEnding::bad_parameters;

    const Integer count = stored_count(rule.size);
    const RulePoint* const point = find_rule(laguerre_rules, count, [](Integer n) { return n; });
    for (Integer i = 0; i < count; ++i) {
        // The sign of b gives the direction: upwards from a if it is positive, else downwards.
        rule.abscissae[i] = a + point[i].node / b;
        rule.weights[i] = point[i].weight / std::abs(b);
    }
    const RuleEnding ending = ending_with(count, rule);
    if (kind == Weights::adjusted) return ending;
    // Takes count, not rule.size: the logarithm of a cleared weight would pass for an underflow.
    return make_normal(
        count, rule, [=](double x) { return b * x; }, ending);
}

RuleEnding make_hermite_rule(double a, double b, Weights kind, RuleArrays rule)
{
    clear(rule);
    if (!(b > 0.0)) return RuleEnding::bad_parameters;

    const double root = std::sqrt(b);
    const RuleEnding ending = place_symmetric(
        hermite_rules, a, [=](double x) { return x / root; }, rule);
    if (kind == Weights::adjusted) return ending;
    return make_normal(
        stored_count(rule.size), rule, [=](double x) { return b * (x - a) * (x - a); }, ending);
}

// Must come before make(), which takes every other name for Hermite.
bool GaussRule::accepted(const Report& report) const
{
    return report.one_of("quadrule", name, {Xel_Legendre, Xel_Rational, Xel_Laguerre, Xel_Hermite});
}

RuleEnding GaussRule::make(Weights kind, RuleArrays rule) const
{
    switch (name) {
        case Xel_Legendre:
            return make_legendre_rule(a, b, rule);
        case Xel_Rational:
            return make_rational_rule(a, b, rule);
        case Xel_Laguerre:
            return make_laguerre_rule(a, b, kind, rule);
        default:
            return make_hermite_rule(a, b, kind, rule);
    }
}

void GaussRule::report_ending(const Report& report, RuleEnding ending, Integer npts) const
{
    switch (ending) {
        case RuleEnding::complete:
            return report.success();
        case RuleEnding::fewer_points:
            return report.error<XE_QUAD_GAUSS_NPTS_RULE>(stored_count(npts), npts);
        case RuleEnding::bad_parameters:
            if (name == Xel_Rational) return report.error<XE_QUAD_GAUSS_CONS>("Rational", "a+b = ", a + b, "a+b != 0");
            if (name == Xel_Laguerre) return report.error<XE_QUAD_GAUSS_CONS>("Laguerre", "b = ", b, "b != 0");
            return report.error<XE_QUAD_GAUSS_CONS>("Hermite", "b = ", b, "b > 0");
        case RuleEnding::underflow:
            return report.error<XE_QUAD_GAUSS_LAG_HER_WTS>();
    }
}

double GaussRule::integrate(const Report& report, Integrand f, Integer npts) const
{
    if (!accepted(report)) return 0.0;

    double weights[most_points], abscissae[most_points];
    const Integer size = std::min(npts, most_points);
    RuleEnding ending = make(Weights::adjusted, {size, weights, abscissae});
    // The arrays hold at most most_points, so a larger request can look complete to make().
    if (ending == RuleEnding::complete && size < npts) ending = RuleEnding::fewer_points;

    double sum = 0.0;
    for (Integer i = 0; i < size; ++i) {
        // Keeps f from being called at unused entries, or at all after bad parameters.
        if (weights[i] == 0.0) continue;
        sum += weights[i] * f(abscissae[i]);
        if (!std::isfinite(sum)) {
            // The sum ends at the first point that spoils it, and this report takes the place of
            // that of the ending.
            report.error<XE_QUAD_BAD_SUBDIV>(abscissae[i], abscissae[i]);
            return sum;
        }
    }
    report_ending(report, ending, npts);
    return sum;
}

}  // namespace xel::quadrature
