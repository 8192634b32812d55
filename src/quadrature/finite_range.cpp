#include "quadrature/finite_range.hpp"

#include "quadrature/extrapolation.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

struct Singular : ExtrapolationProblem {
    explicit Singular(Integrand& integrand) : f(integrand) {}
    Estimate operator()(double a, double b, Integer) { return apply_rule(kronrod_21, f, a, b); }

    Integrand& f;
};

struct Smooth : PlainProblem {
    Smooth(Integrand& integrand, Integer key) : f(integrand), key(key) {}
    Estimate operator()(double a, double b, Integer) { return apply_rule(kronrod_61, f, a, b); }
    static bool fruitless(const Bisection& cut) { return cut.fruitless(); }
    // The 61 points of the rule need more room than those of the others.
    bool too_short(const Bisection& cut) const { return cut.too_short(1000.0 * key, 10000.0); }

    Integrand& f;
    Integer key;
};

struct Piecewise : Singular {
    using Small = SmallByLevel;
    // Pieces whose estimate says nothing are given the error of the whole instead, and bisected first.
    static constexpr bool trusts_saturated_estimate = true;
    using Singular::Singular;
};

}  // namespace

Outcome integrate_singular(Integrand& f, double a, double b, Tolerance tolerance, Subintervals& list)
{
    Singular problem(f);
    return extrapolate_from_whole(problem, a, b, tolerance, list);
}

namespace {

// Goes on from the subintervals in list; first is the estimate for all of them.
Outcome go_on(Smooth& problem, const Estimate& first, Tolerance tolerance, Subintervals& list)
{
    constexpr double rounding = 50.0;  // what the rule takes for the least error
    if (const auto verdict = first_verdict(first, tolerance, false, rounding, list))
        return {.integral = first.integral, .error = first.error, .ending = *verdict, .magnitude = first.magnitude};
    Outcome outcome = bisect_until_met(problem, tolerance, list);
    outcome.magnitude = first.magnitude;
    outcome.first = first.integral;
    return outcome;
}

}  // namespace

Outcome integrate_smooth(Integrand& f, double a, double b, Integer key, Tolerance tolerance, Subintervals& list)
{
    Smooth problem(f, key);
    const Estimate first = problem(a, b, 0);
    list.add(a, b, first);
    return go_on(problem, first, tolerance, list);
}

Outcome integrate_between(Integrand& f, double a, double b, const double points[], Integer count, double ends[],
                          Tolerance tolerance, Subintervals& list)
{
    const double lower = std::min(a, b), upper = std::max(a, b);
    double* const last = std::copy_n(points, count, ends + 1);
    ends[0] = lower;
    *last = upper;
    if (count > 0) {
        sort_doubles(ends, last + 1);
        if (ends[0] != lower || *last != upper) {
            list.show_range(a, b);
            return {0.0, 0.0, Ending::break_point_outside, a, b};
        }
    }

    Piecewise problem(f);
    Estimate whole{};
    for (Integer i = 0; i <= count; ++i) {
        const Estimate piece = with_known_error(problem(ends[i], ends[i + 1], 0));
        list.add(ends[i], ends[i + 1], piece);
        whole.integral += piece.integral;
        whole.error += piece.error;
        whole.magnitude += piece.magnitude;
        // This piece is to be bisected first, as if all the error were in it. The negative sign marks it until the
        // whole error is known.
        if (piece.saturated()) list.set_error(i, -piece.error);
    }
    for (Integer i = 0; i <= count; ++i)
        if (list.error(i) < 0.0) list.set_error(i, whole.error);
    list.order_by_error();

    Outcome outcome = ExtrapolatingIntegration<Piecewise>(problem, tolerance, whole, list).run();
    if (a > b) outcome.integral = -outcome.integral;
    return outcome;
}

namespace {

// Whether the pieces may hide layers beside their ends: extrapolation has failed, or the rules have learnt nothing of a
// piece, or only seen the foot of a layer. The half with the larger error keeps the number of its piece.
bool may_hide_layers(const Outcome& outcome, const double ends[], Integer pieces, const Subintervals& list)
{
    constexpr double foot = 1.5;  // the error beside the integral; integrable singularities leave less
    if (outcome.ending != Ending::success)
        return outcome.ending == Ending::extrapolation_stalls || outcome.ending == Ending::no_convergence;
    for (Integer i = 0; i < pieces; ++i)
        if (ends[i] < ends[i + 1] && list.error(i) >= foot * std::abs(list.integral(i))) return true;
    return false;
}

struct BreakPoints {
    double* at;
    Integer count, limit;
};

// Looks for layers beside both ends of each piece, and adds points that lead to them, each 10 times as near as the one
// before. Returns what the layer holds for which there is no room, or 0.
double lead_to_layers(Integrand& f, const double ends[], Integer pieces, Tolerance tolerance, bool nothing_elsewhere,
                      BreakPoints& points)
{
    for (Integer i = 0; i < pieces; ++i)
        for (const auto& [end, other_end] : {std::pair{ends[i], ends[i + 1]}, {ends[i + 1], ends[i]}}) {
            const Layer layer = find_layer(f, end, other_end, tolerance, nothing_elsewhere);
            if (layer.width == 0.0) continue;
            for (double d = 0.1 * (other_end - end); std::abs(d) > wide_enough * layer.width; d *= 0.1) {
                points.at[points.count++] = end + d;
                if (points.count == points.limit) return layer.held;
            }
        }
    return 0.0;
}

}  // namespace

void integrate_singular(const AdaptiveCall& call, Integrand f, double a, double b)
{
    if (!call.accepts_limit() || !call.accepts_ends(a, b)) return;
    Singular problem(f);
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        return extrapolate_with_layers(problem, f, a, b, tolerance, list);
    });
}

void integrate_smooth(const AdaptiveCall& call, Integrand f, double a, double b)
{
    if (!call.accepts_limit() || !call.accepts_ends(a, b)) return;
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        constexpr Integer key = 6;
        const Outcome outcome = integrate_smooth(f, a, b, key, tolerance, list);
        if (!may_hide_layers(outcome, a, b, tolerance, list)) return outcome;
        const Layers layers = find_layers(f, a, b, outcome, tolerance, list);
        if (!layers) return outcome;
        Smooth problem(f, key);
        const Estimate start = approach(problem, layers, a, b, list);
        return go_on(problem, start, tolerance, list);
    });
}

void integrate_between(const AdaptiveCall& call, Integrand f, double a, double b, Integer nbrkpts,
                       const double brkpts[])
{
    if (!call.accepts_limit() || !call.report.at_least("nbrkpts", nbrkpts, 0)) {
        *call.result = *call.abserr = 0.0;
        return;
    }
    if (!call.report.above("max_num_subint", call.max_num_subint, "nbrkpts", nbrkpts) || !call.accepts_ends(a, b))
        return;
    const Workspace<double> ends(std::ptrdiff_t{call.max_num_subint} + 1), more_points(call.max_num_subint);
    if (!ends || !more_points) return call.report.out_of_memory();
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        const Outcome outcome = integrate_between(f, a, b, brkpts, nbrkpts, ends, tolerance, list);
        if (!may_hide_layers(outcome, ends, nbrkpts + 1, list)) return outcome;

        BreakPoints points{more_points, nbrkpts, call.max_num_subint};
        std::copy_n(brkpts, nbrkpts, points.at);
        const bool nothing_elsewhere = outcome.ending == Ending::success;
        // A jump that misses its break point by rounding errors is no layer, and holds next to nothing beside the
        // integral, if that was found. A layer may hold ten times what is seen of it.
        const Tolerance for_layers{tolerance.bound(nothing_elsewhere ? 0.1 * outcome.integral : 0.0), 0.0};
        const double missed = lead_to_layers(f, ends, nbrkpts + 1, for_layers, nothing_elsewhere, points);
        if (missed > 0.0) return Outcome{outcome.integral, outcome.error + missed, Ending::too_few_subintervals};
        if (points.count == nbrkpts) return outcome;
        list.clear();
        return integrate_between(f, a, b, points.at, points.count, ends, tolerance, list);
    });
}

}  // namespace xel::quadrature
