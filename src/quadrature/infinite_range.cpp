#include "quadrature/infinite_range.hpp"

#include "quadrature/extrapolation.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"

namespace xel::quadrature {
namespace {

// The distance from the finite end, or from 0.
double distance(double t) { return (1.0 - t) / t; }

// The integrand as a function of t. Infinity, where t = 0, is never asked for.
class Transformed {
public:
    Transformed(Integrand& f, Range range, double bound)
        : f_(f), range_(range), bound_(range == Range::both_ways ? 0.0 : bound)
    {
    }

    double x(double t) const { return range_ == Range::downwards ? bound_ - distance(t) : bound_ + distance(t); }

    double operator()(double t)
    {
        double value = f_(x(t));
        if (range_ == Range::both_ways) value += f_(-x(t));
        return value / t / t;
    }
    ValuePair operator()(double t1, double t2)
    {
        double first = f_(x(t1)), second = f_(x(t2));
        if (range_ == Range::both_ways) {
            first += f_(-x(t1));
            second += f_(-x(t2));
        }
        return {first / t1 / t1, second / t2 / t2};
    }

private:
    Integrand& f_;
    Range range_;
    double bound_;
};

struct InfiniteProblem : ExtrapolationProblem {
    InfiniteProblem(Integrand& f, Range range, double bound) : integrand(f, range, bound) {}
    Estimate operator()(double a, double b, Integer)
    {
        return apply_rule<NodeOrder::inwards>(kronrod_15, integrand, a, b);
    }

    Transformed integrand;
};

}  // namespace

Estimate apply_infinite_rule(Integrand& f, Range range, double bound, double a, double b)
{
    return InfiniteProblem(f, range, bound)(a, b, 0);
}

Outcome integrate_infinite(Integrand& f, Range range, double bound, Tolerance tolerance, Subintervals& list)
{
    InfiniteProblem problem(f, range, bound);
    Outcome outcome = extrapolate_from_whole(problem, 0.0, 1.0, tolerance, list);
    if (outcome.ending == Ending::bad_point) {
        // Where x is that bad: the smaller end first.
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
