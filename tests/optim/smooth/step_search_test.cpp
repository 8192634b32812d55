// The searches for a step, all four kinds on the same functions.
#include "optim/smooth/step_search.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>

namespace {

using xel::optim::StepEnding;
using xel::optim::StepSearch;

// The slope must be the derivative of f. The test excuses curves whose name begins with w from
// some checks, so a new name with that letter would be excused as well.
struct Curve {
    const char* name;
    std::function<double(double)> f, slope;
};

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

// All of them fall at 0, since the search only tries positive steps. The first step of 1 already
// lies where the fifth has no value and beyond the jump of the wall.
const Curve curves[] = {
    {"parabola", [](double t) { return (t - 2) * (t - 2); }, [](double t) { return 2 * (t - 2); }},
    {"far minimum", [](double t) { return (t - 900) * (t - 900); }, [](double t) { return 2 * (t - 900); }},
    {"steep start", [](double t) { return std::exp(-t) + 1e-3 * t; }, [](double t) { return 1e-3 - std::exp(-t); }},
    {"oscillating", [](double t) { return std::sin(3 * t) - 5.1 * t + t * t; },
     [](double t) { return 3 * std::cos(3 * t) - 5.1 + 2 * t; }},
    {"undefined beyond 0.6", [](double t) { return t < 0.6 ? (t - 0.5) * (t - 0.5) : nan; },
     [](double t) { return t < 0.6 ? 2 * (t - 0.5) : nan; }},
    {"wall", [](double t) { return t < 0.01 ? -t : 1e8 * t; }, [](double t) { return t < 0.01 ? -1 : 1e8; }},
};

// If the search doesn't judge the descent itself, it gets f less f0 and less the line of slope
// 1e-4 * slope0. Its slope at 0 is then 0.9999 * slope0, and the target shrinks by 1e-4 so that
// the slope of f itself still stays within eta. For the parabola and eta = 0.01, 0.0396 on the
// changed curve keeps f within 0.04.
StepSearch search_for(const Curve& curve, bool uses_slopes, bool judges_descent, double eta)
{
    const double slope0 = curve.slope(0);
    StepSearch search{.uses_slopes = uses_slopes, .judges_descent = judges_descent};
    search.f0 = judges_descent ? curve.f(0) : 0.0;
    search.slope0 = judges_descent ? slope0 : 0.9999 * slope0;
    search.target_slope = std::fabs(slope0) * (judges_descent ? eta : eta - 1e-4);
    search.noise = 1e-14;
    search.longest = 1e4;
    search.absolute = search.relative = 1e-10;
    search.least = 1e-12;
    // More than the 40 allowed below, so that a slow search shows up in that check.
    search.most_values = 60;
    return search;
}

TEST(StepSearch, FindsAStepThatFallsAndFlattens)
{
    for (const Curve& curve : curves)
        for (const bool uses_slopes : {false, true})
            for (const bool judges_descent : {false, true})
                for (const double eta : {0.9, 0.01}) {
                    SCOPED_TRACE(testing::Message() << curve.name << ", slopes " << uses_slopes << ", itself "
                                                    << judges_descent << ", eta " << eta);
                    StepSearch search = search_for(curve, uses_slopes, judges_descent, eta);
                    const double f0 = curve.f(0), slope0 = curve.slope(0);
                    double kept = 0;
                    for (search.start(1.0); !search.done;) {
                        const double t = search.step;
                        ASSERT_GT(t, 0);
                        ASSERT_LE(t, search.longest);
                        const double fair = judges_descent ? 0 : 1e-4 * slope0;
                        // The value and the slope must lose the same line, or they would
                        // contradict each other.
                        search.take(judges_descent ? curve.f(t) : curve.f(t) - f0 - fair * t, curve.slope(t) - fair);
                        if (search.improved) kept = t;
                    }
                    EXPECT_FALSE(search.failed()) << static_cast<int>(search.ending);
                    EXPECT_EQ(search.best_step, kept);
                    EXPECT_LE(curve.f(kept), f0 + 1e-4 * kept * slope0);
                    // The slope of the wall leaps from -1 to 1e8, so no step on it is flat enough.
                    if (search.ending == StepEnding::found && uses_slopes && curve.name[0] != 'w') {
                        EXPECT_LE(std::fabs(curve.slope(kept)), eta * std::fabs(slope0) * 1.0001);
                    }
                    // A search that asks for little finds it soon.
                    EXPECT_LE(search.values, eta == 0.9 && curve.name[0] != 'w' ? 8 : 40);
                }
}

}  // namespace
