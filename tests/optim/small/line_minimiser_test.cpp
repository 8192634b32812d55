// Minimisation along a line: the searches themselves, and the public functions for one variable.
#include "optim/small/line_minimiser.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>

#include "support/error_record.hpp"
#include "xel/e04.h"
#include "xel/internal/e04.h"

namespace {

using namespace xel::optim;
using xel::test::ErrorRecord;

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

// Plain function pointers, so the lambdas in the table must not capture anything. minimum is the
// place, not the value, and may be an end of the interval.
struct LineFunction {
    const char* name;
    double (*f)(double x);
    double (*slope)(double x);
    double low, high, minimum;
};
const LineFunction functions[] = {
    {"cosine", [](double x) { return std::cos(x); }, [](double x) { return -std::sin(x); }, 1, 6, M_PI},
    {"quartic", [](double x) { return std::pow(x - 1, 4); }, [](double x) { return 4 * std::pow(x - 1, 3); }, -3, 9, 1},
    {"falls to the end", [](double x) { return -x; }, [](double) { return -1.0; }, -2, 0, 0},
    {"rises from the start", [](double x) { return std::exp(x); }, [](double x) { return std::exp(x); }, 5, 6, 5},
    {"quartic near the end", [](double x) { return std::pow(x - 1.85, 4); },
     [](double x) { return 4 * std::pow(x - 1.85, 3); }, 0, 2, 1.85},
    {"parabola beyond the end", [](double x) { return (x - 3.25) * (x - 3.25); },
     [](double x) { return 2 * (x - 3.25); }, 0, 3, 3},
    {"between equal values", [](double x) { return (x - 7) * (x - 7); }, [](double x) { return 2 * (x - 7); }, 0, 10,
     7},
    {"rises towards 0", [](double x) { return x * x; }, [](double x) { return 2 * x; }, -10, -1, -1},
    {"steps up to 0", [](double x) { return std::round(1000 * std::fabs(x + 0.142)); },
     [](double x) { return std::copysign(1000.0, x + 0.142); }, -1, 0, -0.142},
    {"maximum in the middle", [](double x) { return std::pow(x * x - 1, 2); },
     [](double x) { return 4 * x * (x * x - 1); }, -10, 10, -1},
    {"saddle at three quarters", [](double x) { return x * x * x * (x - 4); },
     [](double x) { return 4 * x * x * (x - 3); }, -12, 4, 3},
    {"narrow valley", [](double x) { return x * x + 1e-3 / (1e-6 + (x - 2) * (x - 2)); },
     [](double x) {
         // The slope of 1e-3 / t is -2e-3 (x - 2) / t^2, which is about 2.5e-4 at x = 0. It moves
         // the minimum to -1.25e-4, within the 1e-3 that the test allows around 0.
         const double t = 1e-6 + (x - 2) * (x - 2);
         return 2 * x - 2e-3 * (x - 2) / (t * t);
     },
     -1, 1, 0},
    {"nowhere below 0.3", [](double x) { return x < 0.3 ? nan : (x - 0.5) * (x - 0.5); },
     [](double x) { return x < 0.3 ? nan : 2 * (x - 0.5); }, -1, 4, 0.5},
};

// The public functions, through plain pointers.
const LineFunction* current;
// One evaluation outside the interval clears this until minimise sets it again.
bool stays_inside;
double look(double x)
{
    stays_inside &= current->low <= x && x <= current->high;
    return current->f(x);
}
struct Found {
    double a, b, x, f, g;
    Integer values;
    ErrorRecord fail;
};
// Sets current and stays_inside anew, so a test has to look at stays_inside before the next call.
// accuracy serves as the relative and the absolute tolerance.
Found minimise(const LineFunction& function, bool slopes, double accuracy, Integer max_fun = 200)
{
    current = &function;
    stays_inside = true;
    Xel_Comm comm{};
    // The interval goes in through a and b and comes back narrowed. The results start as NaN,
    // which equals nothing, so one that is never set fails the comparisons.
    Found found{function.low, function.high, nan, nan, nan, 0, {}};
    // Neither callback captures anything, since the library takes function pointers; they reach
    // the function through current.
    if (slopes)
        e04bbc([](double x, double* f, double* g, Xel_Comm*) { *f = look(x), *g = current->slope(x); }, accuracy,
               accuracy, &found.a, &found.b, max_fun, &found.x, &found.f, &found.g, &comm, &found.fail);
    else
        e04abc([](double x, double* f, Xel_Comm*) { *f = look(x); }, accuracy, accuracy, &found.a, &found.b, max_fun,
               &found.x, &found.f, &comm, &found.fail);
    found.values = comm.nfun;
    return found;
}

TEST(FunctionOfOneVariable, HasItsMinimumFoundInsideTheInterval)
{
    for (const LineFunction& function : functions)
        for (const bool slopes : {false, true}) {
            SCOPED_TRACE(std::string(function.name) + (slopes ? " with slopes" : ""));
            const Found found = minimise(function, slopes, 1e-4);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            // A fourth power is very flat: 5e-3 away from its minimum the value has risen by only
            // 6e-10. Both functions whose names begin with quartic get the wider tolerance.
            EXPECT_NEAR(found.x, function.minimum, std::string(function.name).starts_with("quartic") ? 5e-3 : 1e-3);
            // Exactly equal, because f has to be the value found at this very x and not one from
            // another point or a model.
            EXPECT_EQ(found.f, function.f(found.x));
            // Without slopes g is still NaN, so it is compared only when it was asked for.
            EXPECT_TRUE(!slopes || found.g == function.slope(found.x));
            EXPECT_TRUE(function.low <= found.a && found.a <= found.x && found.x <= found.b && found.b <= function.high)
                << found.a << " " << found.x << " " << found.b;
            EXPECT_LT(found.values, 40);
        }
}

TEST(FunctionOfOneVariable, IsEvaluatedWithinTheIntervalAlone)
{
    // With accuracies this coarse a step may be large beside the interval, for instance the one
    // from 5 to 6, and could easily pass an end.
    for (const LineFunction& function : functions)
        for (const double accuracy : {0.03, 0.3})
            for (const bool slopes : {false, true}) {
                SCOPED_TRACE(function.name + std::to_string(accuracy) + (slopes ? " with slopes" : ""));
                const Found found = minimise(function, slopes, accuracy);
                EXPECT_TRUE(stays_inside);
                EXPECT_EQ(found.f, function.f(found.x));
            }
}

TEST(FunctionOfOneVariable, IsGivenUpWithAReason)
{
    const LineFunction square{"", [](double x) { return x * x; }, [](double x) { return 2 * x; }, -1, 3.1, 0};
    const LineFunction empty{"", [](double) { return nan; }, [](double) { return 0.0; }, -1, 3, 0};
    const LineFunction upside_down{"", square.f, square.slope, 3, -1, 0};
    const LineFunction endless{"", square.f, square.slope, -INFINITY, 0, 0};
    for (const bool slopes : {false, true}) {
        // An accuracy of 0 together with the smallest number of calls allowed, 2 with slopes and 3
        // without, stops the search early. One call less is refused as an argument, as tested
        // below.
        const Found early = minimise(square, slopes, 0, slopes ? 2 : 3);
        EXPECT_EQ(early.fail.code, XW_MAX_FUN);
        EXPECT_EQ(early.values, slopes ? 2 : 3);
        EXPECT_TRUE(early.fail.says(slopes ? "calls, 2," : "calls, 3,")) << early.fail.message;
        EXPECT_EQ(minimise(square, slopes, 0, slopes ? 1 : 2).fail.code, XE_INT_ARG_LT);
        EXPECT_EQ(minimise(empty, slopes, 0).fail.code, XW_COND_MIN);
        EXPECT_EQ(minimise(upside_down, slopes, 0).fail.code, XE_2_REAL_ARG_GE);
        EXPECT_EQ(minimise(endless, slopes, 0).fail.code, XE_BAD_PARAM);
    }
}

// ---- Along a line from a point, as solvers search ----

struct Step {
    LineStatus status;
    double length, f;
    int values;
};
// Drives a search by hand: start gets the value and slope at 0 and a first step of 1, then each
// point asked for is evaluated and handed to take. The slope at 0 is passed on as given, even
// where it contradicts f.
Step search(const std::function<double(double)>& f, double slope, bool slopes, const LineLimits& limits)
{
    // A central difference, so the functions below need no derivative of their own.
    const auto slope_at = [&](double x) { return (f(x + 1e-7) - f(x - 1e-7)) / 2e-7; };
    ValueMinimiser by_values;
    SlopeMinimiser by_slopes;
    // Limits, next point and best point are reached through the common base. start and take differ
    // in their arguments and are called on the objects themselves.
    LineMinimiser& search = slopes ? static_cast<LineMinimiser&>(by_slopes) : by_values;
    search.limits = limits;
    LineStatus status = slopes ? by_slopes.start(1, f(0), slope) : by_values.start(1, f(0), slope);
    int values = 0;
    // The cap makes an endless search fail instead of hang: its status is then still wants_value,
    // which no test expects. The value at 0 is not counted.
    while (status == LineStatus::wants_value && ++values < 1000) {
        const double at = search.next();
        status = slopes ? by_slopes.take(f(at), slope_at(at)) : by_values.take(f(at));
    }
    return {status, search.best, search.f_best, values};
}

TEST(LineSearch, EndsWithALowerPointOrSaysWhyNot)
{
    const LineLimits limits{.relative = 1e-8, .absolute = 1e-8, .eta = 0.5, .longest = 100, .floor = 0};
    const auto valley = [](double x) { return (x - 3) * (x - 3); };
    // Beyond 0.01 edge has no value and cliff falls to minus infinity. Neither may be taken for a
    // lower point, so the length has to stay within 0.01.
    const auto edge = [](double x) { return x > 0.01 ? nan : -x; };
    const auto cliff = [](double x) { return x > 0.01 ? -INFINITY : -x; };
    const auto nowhere = [](double x) { return x == 0 ? 1 : nan; };
    const auto slide = [](double x) { return -x; };
    // It rises, although the search is told of a slope of -1.
    const auto lie = [](double x) { return x; };
    for (const bool slopes : {false, true}) {
        SCOPED_TRACE(slopes);
        const Step good = search(valley, -6, slopes, limits);
        EXPECT_EQ(good.status, LineStatus::found);
        // With eta = 0.5 the slope may still be half of the first one, 3 in size; as the slope is
        // 2 (x - 3), that allows 1.5 on either side of 3.
        EXPECT_NEAR(good.length, 3, slopes ? 1.5 : 1);
        EXPECT_EQ(good.f, valley(good.length));
        EXPECT_LE(good.values, 4);

        for (const auto& f : {std::function<double(double)>(edge), std::function<double(double)>(cliff)}) {
            const Step near = search(f, -1, slopes, limits);
            EXPECT_EQ(near.status, LineStatus::found);
            EXPECT_GT(near.length, 0);
            EXPECT_LE(near.length, 0.01);
            EXPECT_LT(near.values, 60);
        }
        const Step stuck = search(nowhere, -1, slopes, limits);
        EXPECT_EQ(stuck.status, LineStatus::no_decrease);
        EXPECT_LT(stuck.values, 60);
        EXPECT_EQ(search(lie, -1, slopes, limits).status, LineStatus::no_decrease);
        EXPECT_EQ(search(slide, -1, slopes, limits).length, 100) << "the longest step";

        EXPECT_EQ(search(valley, 1, slopes, limits).status, LineStatus::refused) << "uphill";
        LineLimits cramped = limits;
        // Only twice the absolute accuracy, which leaves no room for a search.
        cramped.longest = 2e-8;
        EXPECT_EQ(search(valley, -6, slopes, cramped).status, LineStatus::refused);
    }
    LineLimits high = limits;
    // The value at 0 is 0.01, already below this floor.
    high.floor = 2;
    EXPECT_EQ(search([](double x) { return (x - 0.1) * (x - 0.1); }, -0.2, false, high).status, LineStatus::at_floor);
}

// The exported searches keep their state in the caller's variables and do the same.
TEST(LineSearch, GoesOnFromTheCallersVariables)
{
    // The slope is 0 where sinh(x - 40) = -0.1, near 39.9. The search begins at 0 with a step of
    // 1, so it has to lengthen its steps many times over.
    const auto f = [](double x) { return std::cosh(x - 40) + 0.1 * x; };
    const auto slope = [](double x) { return std::sinh(x - 40) + 0.1; };
    const LineLimits limits{.relative = 1e-9, .absolute = 1e-9, .eta = 0, .longest = 1e3, .floor = 0};
    ValueMinimiser by_values;
    SlopeMinimiser by_slopes;
    by_values.limits = by_slopes.limits = limits;

    // All of the state lives here between calls. ind = 1 marks the first call, which needs only u,
    // the value and the slope; what has no value yet is filled by the routine.
    double u = 1, fu = f(0), gu = slope(0), xmin, fmin, gmin, xw, fw, gw, xv, fv, a, fa, b, f0, b_prev, step_cap,
           e_prev, d, bracket, shrink, decrease, slope_bound, tol;
    Integer ind = 1, iflag = 0, values = 0;
    // Both searches run in step: each round compares them and then gives both the same new value.
    // The loop ends at the break, once iflag is no longer 1 and no further value is wanted.
    for (LineStatus status = by_values.start(1, fu, gu);; status = by_values.take(fu)) {
        e04abz(1e-9, 1e-9, 0, 0, 1e3, &u, &fu, slope(0), &xmin, &fmin, &xw, &fw, &xv, &fv, &a, &fa, &b, &f0, &b_prev,
               &step_cap, &e_prev, &d, &bracket, &shrink, &decrease, &slope_bound, &tol, &ind, &iflag);
        ASSERT_EQ(iflag, static_cast<Integer>(status));
        ASSERT_EQ(xmin, by_values.best);
        if (iflag != 1) break;
        // u counts from the best point so far, whereas next counts from the start of the line.
        ASSERT_EQ(xmin + u, by_values.next());
        fu = f(xmin + u);
        ++values;
    }
    EXPECT_EQ(iflag, 0);
    // Near the minimum f is about 5, where doubles lie 9e-16 apart, while a shift of 1e-8 changes
    // f by only 5e-17. Values alone therefore cannot place the minimum as closely as slopes do
    // below.
    EXPECT_NEAR(xmin, 40 - std::asinh(0.1), 1e-7);
    EXPECT_GT(values, 5);

    // The first loop has used up these three. gu still holds the slope at 0, because e04abz took
    // its slope as a separate argument.
    ind = 1, u = 1, fu = f(0);
    for (LineStatus status = by_slopes.start(1, fu, gu);; status = by_slopes.take(fu, gu)) {
        e04bbz(1e-9, 1e-9, 0, 1e3, &u, &fu, &gu, &xmin, &fmin, &gmin, &xw, &fw, &gw, &a, &b, &f0, &b_prev, &step_cap,
               &e_prev, &d, &bracket, &shrink, &decrease, &slope_bound, &tol, &ind, &iflag);
        ASSERT_EQ(iflag, static_cast<Integer>(status));
        ASSERT_EQ(xmin, by_slopes.best);
        if (iflag != 1) break;
        fu = f(xmin + u);
        gu = slope(xmin + u);
    }
    EXPECT_EQ(iflag, 0);
    EXPECT_NEAR(xmin, 40 - std::asinh(0.1), 1e-8);
}

}  // namespace
