#include "quadrature/infinite_range.hpp"

#include "quadrature/extrapolation.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

// The integrand as a function of t. Infinity, where t = 0, is never asked for.
class Transformed {
public:
    Transformed(Integrand& f, Range range, double bound, double unit)
        : f_(f), range_(range), bound_(range == Range::both_ways ? 0.0 : bound), unit_(unit)
    {
    }

    double x(double t) const
    {
        const double distance = unit_ * ((1.0 - t) / t);  // from the finite end, or from 0
        return range_ == Range::downwards ? bound_ - distance : bound_ + distance;
    }

    double operator()(double t)
    {
        double value = f_(x(t));
        if (range_ == Range::both_ways) add_mirrored(value, x(t));
        return unit_ * (value / t / t);
    }
    ValuePair operator()(double t1, double t2)
    {
        double first = f_(x(t1)), second = f_(x(t2));
        if (range_ == Range::both_ways) {
            add_mirrored(first, x(t1));
            add_mirrored(second, x(t2));
        }
        return {unit_ * (first / t1 / t1), unit_ * (second / t2 / t2)};
    }
    // Whether values on both sides of 0 have cancelled each other: then the integrand is 0 only in sum.
    bool has_cancelled() const { return has_cancelled_; }

private:
    void add_mirrored(double& value, double x)
    {
        const double one_side = value;
        value += f_(-x);
        has_cancelled_ = has_cancelled_ || (value == 0.0 && one_side != 0.0);
    }

    Integrand& f_;
    Range range_;
    double bound_, unit_;
    bool has_cancelled_ = false;
};

struct InfiniteProblem : ExtrapolationProblem {
    InfiniteProblem(Integrand& f, Range range, double bound, double unit = 1.0) : integrand(f, range, bound, unit) {}
    Estimate operator()(double a, double b, Integer)
    {
        return apply_rule<NodeOrder::inwards>(kronrod_15, integrand, a, b);
    }

    Transformed integrand;
};

// ---- The unit of x ----

// The transformation suits an integrand that changes at distances around 1. One that has died out before them seems to
// be 0, and one that begins to change far beyond seems to diverge.

// Farther from the end of the range, or nearer to it, than all units that are looked for, so that even what decays like
// a root has died out.
constexpr double outermost = 1e34;

// What the integrand holds around a distance.
double held_at(Integrand& f, Range range, double bound, double distance)
{
    return std::abs(Transformed(f, range, bound, distance)(0.5));  // 4 x f(x)
}

bool may_have_missed_it(const Outcome& outcome, const Transformed& integrand, Tolerance tolerance,
                        const Subintervals& list, double bound)
{
    // Where f is infinite or not a number at more than single points, no other unit mends that, unless the points near
    // a bound far from 0 have run together with it.
    constexpr double run_together = 1e-6;  // distances
    if (!list.finite() && !(precision * std::fabs(bound) > run_together)) return false;
    return outcome.ending != Ending::success || (saw_nothing(outcome, tolerance) && !integrand.has_cancelled());
}

// The distance at which the integrand holds most, up to a factor of 10: more than is tolerated, and, unless nothing was
// found elsewhere, far from 1 and much more than at the outermost distances. Else 1, as for an integral that diverges.
double find_unit(Integrand& f, Range range, double bound, double epsabs, bool nothing_elsewhere)
{
    constexpr int decades = 30;                            // both ways
    constexpr double at_the_ends = 0.1;                    // the most that may be left there, beside the largest
    constexpr double steps[] = {1.0, 0.9, 0.8, 0.7, 0.6};  // a wave isn't near 0 at all of them
    constexpr double near_enough = 100.0;                  // to 1, for the usual transformation
    double most = 0.0, most_at_ends = 0.0, unit = 1.0;
    for (int k = -decades; k <= decades; ++k) {
        const double distance = std::pow(10.0, k), held = held_at(f, range, bound, distance);
        if (!std::isfinite(held) || held <= most) continue;
        most = held;
        unit = distance;
    }
    if (most <= epsabs) return 1.0;
    if (nothing_elsewhere) return unit;
    if (1.0 / near_enough <= unit && unit <= near_enough) return 1.0;
    for (const double step : steps)
        for (const double distance : {step * outermost, step / outermost}) {
            const double held = held_at(f, range, bound, distance);
            if (std::isfinite(held)) most_at_ends = std::max(most_at_ends, held);
        }
    return most_at_ends < at_the_ends * most ? unit : 1.0;
}

}  // namespace

Estimate apply_infinite_rule(Integrand& f, Range range, double bound, double a, double b)
{
    return InfiniteProblem(f, range, bound)(a, b, 0);
}

Outcome integrate_infinite(Integrand& f, Range range, double bound, Tolerance tolerance, Subintervals& list)
{
    InfiniteProblem problem(f, range, bound);
    Outcome outcome = extrapolate_from_whole(problem, 0.0, 1.0, tolerance, list);
    if (may_have_missed_it(outcome, problem.integrand, tolerance, list, bound)) {
        const bool found_nothing =
            outcome.ending == Ending::success && std::abs(outcome.integral) <= tolerance.absolute;
        const double unit = find_unit(f, range, bound, tolerance.absolute, found_nothing);
        if (unit != 1.0) {
            list.clear();
            InfiniteProblem suited(f, range, bound, unit);
            outcome = extrapolate_from_whole(suited, 0.0, 1.0, tolerance, list);
            const auto usual = [=](double t) { return t / (t + unit * (1.0 - t)); };
            list.show_ends(usual);
            outcome.bad_begin = usual(outcome.bad_begin);
            outcome.bad_end = usual(outcome.bad_end);
        }
    }
    if (outcome.ending == Ending::bad_point) {
        // The interval of x in which the integrand is bad, since t runs the other way.
        const double near = problem.integrand.x(outcome.bad_end), far = problem.integrand.x(outcome.bad_begin);
        outcome.bad_begin = std::min(near, far);
        outcome.bad_end = std::max(near, far);
        if (range == Range::both_ways) outcome.ending = Ending::bad_point_or_mirror;
    }
    return outcome;
}

void integrate_infinite(const AdaptiveCall& call, Integrand f, Xel_BoundInfinity boundinf, double bound)
{
    if (!call.accepts_limit() ||
        !call.report.one_of("boundinf", boundinf, {Xel_UpperSemiInfinite, Xel_LowerSemiInfinite, Xel_Infinite}))
        return;
    if (boundinf != Xel_Infinite && !std::isfinite(bound)) return call.report.error<XE_BAD_PARAM>("bound");

    const Range range = boundinf == Xel_UpperSemiInfinite ? Range::upwards
                      : boundinf == Xel_LowerSemiInfinite ? Range::downwards
                                                          : Range::both_ways;
    integrate_adaptively(call, f, [&](Tolerance tolerance, Subintervals& list) {
        return integrate_infinite(f, range, bound, tolerance, list);
    });
}

}  // namespace xel::quadrature
