// Integrals over the plane between two curves.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <numbers>
#include <stdexcept>

#include "xel/internal/d01.h"

namespace {

// Holds the curves and the integrand as std::function, so that cases may capture. y is the outer
// variable; for each y, x runs from lower(y) to upper(y).
struct Region {
    std::function<double(double)> lower, upper;
    std::function<double(double, double)> f;

    static const Region& of(void* user) { return *static_cast<const Region*>(user); }
};

// Constructing one runs the integration. The -7 in ans and npts shows whether the library wrote
// them, while ifail goes in as 1 and comes back as the outcome.
struct Result {
    double ans = -7.0;
    Integer npts = -7, ifail = 1;

    // region is a copy that lives until the constructor ends, long enough for the callbacks that
    // get its address as user.
    Result(double ya, double yb, double absacc, Region region)
    {
        d01daf_c(
            ya, yb, [](double y, void* user) { return Region::of(user).lower(y); },
            [](double y, void* user) { return Region::of(user).upper(y); },
            [](double x, double y, void* user) { return Region::of(user).f(x, y); }, absacc, &ans, &npts, &region,
            &ifail);
    }
};

double minus_one(double) { return -1.0; }
double one(double) { return 1.0; }

}  // namespace

// Each rule agrees with the one before it, and ends the sequence, where the one before is exact.
TEST(BetweenCurves, EachRuleHasItsDegree)
{
    // f is the Chebyshev polynomial of the given even degree in x, whose integral from -1 to 1 is
    // 2 / (1 - degree^2): 2 for degree 0, -2/15 for degree 4.
    const struct {
        Integer points, degree;
    } rules[] = {{3, 0}, {7, 4}, {15, 10}, {31, 22}, {63, 46}, {127, 94}, {255, 190}};
    for (const auto& rule : rules) {
        SCOPED_TRACE(rule.points);
        const auto chebyshev = [&](double x, double) { return std::cos(rule.degree * std::acos(x)); };
        const Result r(0, 1, 1e-13, {minus_one, one, chebyshev});
        EXPECT_EQ(r.ifail, 0);
        // Nothing depends on y, so the outer integral stops at its 3-point rule, and each of those
        // points costs one inner integral.
        EXPECT_EQ(r.npts, 3 * rule.points);
        EXPECT_NEAR(r.ans, 2.0 / (1 - rule.degree * rule.degree), 1e-13);
    }
}

TEST(BetweenCurves, KnownIntegrals)
{
    const auto parabola = [](double y) { return 1 - y * y; };
    // Rounding can push the argument just below 0 on the circle, where sqrt would return NaN.
    const auto sphere = [](double x, double y) { return std::sqrt(std::max(0.0, 1 - x * x - y * y)); };
    const auto wave = [](double x, double y) { return std::cos(9 * x) * std::cos(5 * y); };
    const struct {
        const char* what;
        double ya, yb, absacc, exact;
        Region region;
    } cases[] = {
        {"part of a sphere",
         0,
         1,
         1e-6,
         std::numbers::pi / 3,
         {[](double y) { return -std::sqrt(1 - y * y); }, [](double y) { return std::sqrt(1 - y * y); }, sphere}},
        {"oscillation",
         -1,
         1,
         1e-12,
         0.073440261631670076719,
         {[=](double y) { return -parabola(y); }, parabola, wave}},
        {"both directions reversed",
         1,
         -1,
         1e-12,
         0.073440261631670076719,
         {parabola, [=](double y) { return -parabola(y); }, wave}},
        {"one direction reversed",
         1,
         -1,
         1e-12,
         -0.073440261631670076719,
         {[=](double y) { return -parabola(y); }, parabola, wave}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Result r(c.ya, c.yb, c.absacc, c.region);
        EXPECT_EQ(r.ifail, 0);
        EXPECT_NEAR(r.ans, c.exact, 10 * c.absacc);
    }
}

TEST(BetweenCurves, NothingToIntegrate)
{
    // The return type is spelled out because a body that only throws would be deduced as void.
    const auto never = [](double, double) -> double { throw std::logic_error("f was called"); };
    // With 2 the range of y is empty; with 3 it isn't, but both curves are 1 and leave no range of
    // x.
    for (const double yb : {2.0, 3.0}) {
        const Result r(2, yb, 1e-6, {one, one, never});
        EXPECT_EQ(r.ifail, 0);
        EXPECT_EQ(r.npts, 0);
        EXPECT_EQ(r.ans, 0.0);
    }
}

// 10 for each integral over x, and 1 for that over y.
TEST(BetweenCurves, CountWhatDoesNotConverge)
{
    double ans;
    Integer npts, ifail = 1;
    d01daf_f(
        0, 2, minus_one, one, [](double x, double y) { return std::exp(x + y); }, -1.0, &ans, &npts, &ifail);
    // A negative absacc can't be met, so each integral goes through to 255 points: 255 over x and
    // one over y give 10 * 255 + 1 = 2551, and 255 * 255 = 65025 evaluations. The answer is
    // accurate nonetheless.
    EXPECT_EQ(ifail, 2551);
    EXPECT_EQ(npts, 65025);
    EXPECT_NEAR(ans, 2 * std::sinh(1.0) * std::expm1(2.0), 1e-13);

    const double infinity = std::numeric_limits<double>::infinity();
    // f is infinite at the origin, the middle of both ranges. Even an infinite tolerance mustn't
    // turn that into success.
    const Result pole(-1, 1, infinity, {minus_one, one, [](double x, double y) { return 1 / std::hypot(x, y); }});
    EXPECT_NE(pole.ifail, 0);
}
