// The solvers that integrate in one call: points of output, and functions that end the integration.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "xel/d02.h"

using xel::test::ErrorRecord;

namespace {

// Besides testing faults, nan stands for nothing given: no stop in Caller, or no end to check in a
// case. It equals nothing, itself included, hence the calls of std::isnan.
constexpr double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();

// Solved by sin(x) and cos(x) when started from them, which lets every point of output be checked
// without a table.
void circle(Integer, double, const double y[], double yp[], Xel_Comm*)
{
    yp[0] = y[1];
    yp[1] = -y[0];
}

// What the caller's functions do, and what they saw.
struct Caller {
    std::vector<double> points;  // of output, as they are chosen
    std::vector<double> shown;   // and as they come
    double stop = nan;           // where the integration ends

    // Each call records the point it is shown and asks for the next one. The start is shown first,
    // so with points {0.5, 0.6} the call at 0 asks for 0.5 and the call at 0.5 for 0.6. When the
    // list is used up, xsol stays as it came.
    static void output(Integer, double* xsol, const double y[], Xel_Comm* comm)
    {
        auto& self = *static_cast<Caller*>(comm->user_data);
        EXPECT_NEAR(y[0], std::sin(*xsol), 1e-4) << *xsol;
        self.shown.push_back(*xsol);
        if (self.shown.size() <= self.points.size()) *xsol = self.points[self.shown.size() - 1];
    }
    // Changes sign exactly at stop, where the solver should find its zero.
    static double distance(Integer, double x, const double[], Xel_Comm* comm)
    {
        return x - static_cast<Caller*>(comm->user_data)->stop;
    }
};

struct Outcome {
    ErrorRecord fail;
    double x, y[2];
};

// Starts on the solution of circle, whichever system is given. The caller may be null only if
// shows is false, because output reads it through user_data.
Outcome integrate(bool stiff, double from, double to, Caller* caller, bool shows, Xel_ODE_System f = circle,
                  double tol = 1e-6, Xel_ErrorControl control = Xel_Mixed)
{
    Outcome o{{}, from, {std::sin(from), std::cos(from)}};
    Xel_Comm comm{};
    comm.user_data = caller;
    const Xel_ODE_Output output = shows ? Caller::output : nullptr;
    // Without a stop there is no function at all: one that returned nan would have no sign to
    // change.
    const Xel_ODE_Stop g = caller != nullptr && !std::isnan(caller->stop) ? Caller::distance : nullptr;
    if (stiff) d02ejc(2, f, nullptr, &o.x, o.y, to, tol, control, output, g, &comm, &o.fail);
    else d02cjc(2, f, &o.x, o.y, to, tol, control, output, g, &comm, &o.fail);
    return o;
}

// One component at the end, by either solver.
double value_at_end(bool stiff, Xel_ODE_System f, double x, double y, double end, double tol, Xel_ErrorControl control)
{
    ErrorRecord fail;
    if (stiff) d02ejc(1, f, nullptr, &x, &y, end, tol, control, nullptr, nullptr, nullptr, &fail);
    else d02cjc(1, f, &x, &y, end, tol, control, nullptr, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // Exact on purpose: the solver has to arrive at the end itself, not at a neighbouring number.
    EXPECT_EQ(x, end);
    return y;
}

// Output points are compared exactly. A point a rounding error away from the end must be shown as
// the end, and only once: 1.0 - 0.9 is slightly below 0.1, and after it 0.1 isn't shown again. Yet
// 2.99999 remains a point of its own, and 3.00001 is never shown.
TEST(OneCallSolvers, ShowPointsAndStopWhereTheyShould)
{
    const struct {
        const char* what;
        double from, to;
        std::vector<double> points;
        // A zero ends the integration even at either end of the range. If there is none, as with
        // 7.0 in a range up to 2, the integration still reaches the end but reports
        // XE_NO_SIGN_CHANGE.
        double stop;
        Integer code;
        double end;
        std::vector<double> shown;
    } cases[] = {
        {"points", 0.0, 3.0, {0.5, 0.6, 2.9, 4.0}, nan, XE_NOERROR, 3.0, {0.0, 0.5, 0.6, 2.9}},
        {"points up to the end", 1.0, 3.0, {2.0, 3.0, 9.0}, nan, XE_NOERROR, 3.0, {1.0, 2.0, 3.0}},
        {"no more points after the end", 1.0, 3.0, {2.0, 3.0}, nan, XE_NOERROR, 3.0, {1.0, 2.0, 3.0}},
        {"a sum beyond the end", 0.0, 0.3, {0.1, 0.2, 0.1 + 0.2}, nan, XE_NOERROR, 0.3, {0.0, 0.1, 0.2, 0.3}},
        {"a difference before it", 0.0, 0.1, {0.05, 1.0 - 0.9, 0.1}, nan, XE_NOERROR, 0.1, {0.0, 0.05, 0.1}},
        {"a sum downwards", 0.3, 0.0, {0.2, 0.1, 0.3 - 0.1 - 0.2}, nan, XE_NOERROR, 0.0, {0.3, 0.2, 0.1, 0.0}},
        {"a point near the end", 0.0, 3.0, {2.0, 2.99999, 3.0}, nan, XE_NOERROR, 3.0, {0.0, 2.0, 2.99999, 3.0}},
        {"a point just beyond", 0.0, 3.0, {2.0, 3.00001}, nan, XE_NOERROR, 3.0, {0.0, 2.0}},
        {"points downwards", 3.0, -1.0, {1.0, 0.0, -2.0}, nan, XE_NOERROR, -1.0, {3.0, 1.0, 0.0}},
        {"points up to a zero", 0.5, 9.0, {1.0, 2.0, 3.0}, 2.5, XE_NOERROR, 2.5, {0.5, 1.0, 2.0}},
        {"a zero at the start", 0.5, 9.0, {1.0}, 0.5, XE_NOERROR, 0.5, {0.5}},
        {"a zero at the end", 0.5, 2.0, {3.0}, 2.0, XE_NOERROR, 2.0, {0.5}},
        {"a zero downwards", 2.0, -2.0, {-3.0}, 0.0, XE_NOERROR, 0.0, {2.0}},
        {"no zero", 0.5, 2.0, {3.0}, 7.0, XE_NO_SIGN_CHANGE, 2.0, {0.5}},
        {"the same point at first", 0.5, 2.0, {0.5}, nan, XE_XSOL_NOT_RESET, 0.5, {0.5}},
        {"the wrong way", 0.5, 2.0, {0.4}, nan, XE_XSOL_SET_WRONG, 0.5, {0.5}},
        {"no point at all", 0.5, 2.0, {nan}, nan, XE_XSOL_SET_WRONG, 0.5, {0.5}},
        {"the same point again", 0.5, 2.0, {1.0, 1.0}, nan, XE_XSOL_NOT_RESET, nan, {0.5, 1.0}},
        {"a step back", 0.5, 2.0, {1.0, 0.9}, nan, XE_XSOL_INCONSIST, nan, {0.5, 1.0}},
    };
    for (const auto& c : cases)
        for (const bool stiff : {false, true}) {
            SCOPED_TRACE(c.what + std::string(stiff ? ", stiff" : ""));
            // A new one for each run, since shown grows and its length selects the next point.
            Caller caller{c.points, {}, c.stop};
            const Outcome o = integrate(stiff, c.from, c.to, &caller, true);
            EXPECT_EQ(o.fail.code, c.code) << o.fail.message;
            if (!std::isnan(c.end)) {
                EXPECT_NEAR(o.x, c.end, 1e-14);
                EXPECT_NEAR(o.y[0], std::sin(o.x), 1e-4);
            }
            EXPECT_EQ(caller.shown, c.shown);
        }
}

TEST(OneCallSolvers, TellFaultsOfArgumentsAndEquations)
{
    const Xel_ODE_System always = [](Integer, double, const double*, double yp[], Xel_Comm*) { yp[0] = yp[1] = nan; };
    // The slopes are good up to 1, so the integration starts well and has to give up on the way.
    const Xel_ODE_System later = [](Integer, double t, const double y[], double yp[], Xel_Comm*) {
        yp[0] = t > 1.0 ? nan : y[1];
        yp[1] = -y[0];
    };
    const Xel_ODE_System infinite = [](Integer, double, const double*, double yp[], Xel_Comm*) {
        yp[0] = yp[1] = infinity;
    };
    const Xel_ODE_System infinite_later = [](Integer, double t, const double*, double yp[], Xel_Comm*) {
        yp[0] = yp[1] = t > 1.0 ? infinity : 1.0;
    };
    // Starts from y[0] = 0 and follows tan(x), which has a pole at pi / 2, about 1.571, inside the
    // range up to 2. The second component is idle, there because integrate always solves two
    // equations.
    const Xel_ODE_System exploding = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = 1.0 + y[0] * y[0];  // tan
        yp[1] = 0.0;
    };
    for (const bool stiff : {false, true}) {
        SCOPED_TRACE(stiff);
        const auto code = [&](double from, double to, Xel_ODE_System f = circle, double tol = 1e-6,
                              Xel_ErrorControl control = Xel_Mixed) {
            const Outcome o = integrate(stiff, from, to, nullptr, false, f, tol, control);
            // Whatever the fault, the values handed back must be finite: no trial step into nan or
            // infinity may remain in y.
            EXPECT_TRUE(std::isfinite(o.y[0]) && std::isfinite(o.y[1]));
            return o.fail.code;
        };
        // An end that is infinite or no number gets the same code as an empty range.
        EXPECT_EQ(code(1.0, 1.0), XE_2_REAL_ARG_EQ);
        EXPECT_EQ(code(1.0, infinity), XE_2_REAL_ARG_EQ);
        EXPECT_EQ(code(1.0, nan), XE_2_REAL_ARG_EQ);
        EXPECT_EQ(code(1.0, 2.0, circle, 0.0), XE_REAL_ARG_LE);
        EXPECT_EQ(code(1.0, 2.0, circle, 1e-6, 1), XE_BAD_PARAM);
        // 1e-17 is less than the relative rounding error of a double, about 1.1e-16, so no step
        // could meet it.
        EXPECT_EQ(code(1.0, 2.0, circle, 1e-17), XE_TOL_TOO_SMALL);
        EXPECT_EQ(code(0.0, 2.0, later), XE_TOL_PROGRESS);
        EXPECT_EQ(code(0.0, 2.0, infinite_later), XE_TOL_PROGRESS);
        EXPECT_EQ(code(0.0, 2.0, exploding), XE_TOL_PROGRESS);
        for (const Xel_ODE_System f : {always, infinite}) {
            const Integer at_once = code(0.0, 2.0, f);
            // When the very first slopes are unusable, either code is accepted.
            EXPECT_TRUE(at_once == XE_TOL_PROGRESS || at_once == XE_TOL_TOO_SMALL);
        }
        for (const Xel_ErrorControl control : {Xel_Relative, Xel_Absolute})
            EXPECT_EQ(code(0.0, 2.0, circle, 1e-5, control), XE_NOERROR);
    }
}

// The sun shines from 6 to 18 o'clock, and the first step begins at midnight.
TEST(OneCallSolvers, NightsEnd)
{
    const Xel_ODE_System sun = [](Integer, double hour, const double[], double d[], Xel_Comm*) {
        // Zero all night, so the slopes near the start tell nothing of the day to come, and a step
        // that grew on them could leap over it. One day adds the integral from 6 to 18, which is
        // 24 / pi, about 7.64.
        d[0] = std::max(0.0, -std::cos(std::numbers::pi * hour / 12.0));
    };
    for (const bool stiff : {false, true})
        for (int days = 1; days <= 14; ++days) {
            SCOPED_TRACE(testing::Message() << days << (stiff ? " days, stiff" : " days"));
            double t = 0.0, heat = 0.0;
            ErrorRecord fail;
            if (stiff)
                d02ejc(1, sun, nullptr, &t, &heat, 24.0 * days, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            else d02cjc(1, sun, &t, &heat, 24.0 * days, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(heat, 24.0 / std::numbers::pi * days, 1e-3 * days);
        }
}

// The second component, cos(x), passes through zero at about 1.571, so the relative measure has to
// get past a point where the size it refers to vanishes. The error may be 1000 times the
// tolerance.
TEST(OneCallSolvers, ReachSmallTolerancesInEveryMeasure)
{
    for (const bool stiff : {false, true})
        for (const Xel_ErrorControl control : {Xel_Relative, Xel_Absolute, Xel_Mixed}) {
            const Outcome o = integrate(stiff, 0.5, 2.0, nullptr, false, circle, 1e-12, control);
            EXPECT_EQ(o.fail.code, XE_NOERROR);
            EXPECT_NEAR(o.y[0], std::sin(2.0), 1e-9) << stiff << control;
        }
}

// A reaction A + B <-> C that reaches its equilibrium, with amounts in any unit: nanomoles, or numbers of molecules.
TEST(OneCallSolvers, AmountsInAnyUnit)
{
    // Static, so that the lambda can read it without a capture. It must be set before each run.
    static double unit;
    const Xel_ODE_System f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        // Dividing the product of two amounts by unit makes the equations the same in any unit. At
        // rest, with u the share left of A and B, u * u = 0.5 * (1 - u), so u = 0.5 and all three
        // amounts end at half a unit. A fixed absolute threshold in a solver would show at 1e-30
        // or 1e20.
        yp[2] = y[0] * y[1] / unit - 0.5 * y[2];
        yp[0] = yp[1] = -yp[2];
    };
    for (const bool stiff : {false, true})
        for (const double now : {1.0, 1e-6, 1e-9, 1e-30, 1e20}) {
            SCOPED_TRACE(testing::Message() << stiff << " " << now);
            unit = now;
            double x = 0.0, y[] = {unit, unit, 0.0};
            ErrorRecord fail;
            if (stiff) d02ejc(3, f, nullptr, &x, y, 100.0, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            else d02cjc(3, f, &x, y, 100.0, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            for (const double amount : y) EXPECT_NEAR(amount / unit, 0.5, 1e-5);
        }
}

// H. H. Robertson's reactions have a component 1e5 times smaller than the others, for which the Jacobian matters.
TEST(OneCallSolvers, StiffReactionsInAnyUnit)
{
    static double unit;
    const Xel_ODE_System f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = -0.04 * y[0] + 1e4 / unit * y[1] * y[2];
        yp[2] = 3e7 / unit * y[1] * y[1];
        // Taken from the other two, so it must come last. The slopes then add up to zero, and the
        // total amount stays one unit.
        yp[1] = -yp[0] - yp[2];
    };
    for (const double now : {1.0, 1e-9, 1e-20, 1e20}) {
        unit = now;
        double x = 0.0, y[] = {unit, 0.0, 0.0};
        ErrorRecord fail;
        d02ejc(3, f, nullptr, &x, y, 40.0, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(y[0] / unit, 0.7158270688, 1e-5) << unit;
        // The bound is absolute: 1e-9 on a value near 9.2e-6 is about one part in 10000.
        EXPECT_NEAR(y[1] / unit, 9.185534765e-6, 1e-9) << unit;
    }
}

// A loop over time may leave a rounding error to its last call, and between dates of today in seconds there are few
// numbers in a microsecond.
TEST(OneCallSolvers, RangesOfAFewRoundingErrors)
{
    static double length;
    const Xel_ODE_System decay = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        // Scaled by the range, so the exact result is exp(-10) however short it is. For a range
        // that runs downwards length is negative, and y decays in that direction as well.
        yp[0] = -10.0 * y[0] / length;
    };
    // The first two ranges join neighbouring doubles, the second one downwards. Near 1.7e9 doubles
    // are about 2.4e-7 apart, so the third holds about four spacings; near 1e15 they are 0.125
    // apart, and the last holds eight.
    const struct {
        double begin, end;
    } ranges[] = {{0.7999999999999999, 0.8}, {0.1 + 0.2, 0.3}, {1.7e9, 1.7e9 + 1e-6}, {-1e15, -1e15 - 1.0}};
    for (const auto& [begin, end] : ranges)
        for (const bool stiff : {false, true}) {
            SCOPED_TRACE(testing::Message() << begin << (stiff ? " stiff" : ""));
            length = end - begin;
            EXPECT_NEAR(value_at_end(stiff, decay, begin, 1.0, end, 1e-6, Xel_Mixed), std::exp(-10.0), 1e-5);
        }
}

// The start of an infusion takes steps that are far shorter than what dates resolve, in seconds since 1970 as in years.
TEST(OneCallSolvers, PassJumpsAtAnyDate)
{
    static double hour, start;
    const Xel_ODE_System infusion = [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
        // Nothing happens before start, where y and its slope are zero. Then y approaches 1000
        // with a time constant of one hour.
        yp[0] = ((x < start ? 0.0 : 1000.0) - y[0]) / hour;
    };
    // The begin and the length of an hour in the calendar's own unit. A year has 8766 hours, 24
    // times 365.25.
    const struct {
        double begin, hour;
    } calendars[] = {{0.0, 1.0}, {1.7e9, 3600.0}, {2026.3, 1.0 / 8766.0}, {2461041.5, 1.0 / 24.0}};
    for (const auto& calendar : calendars)
        for (const bool stiff : {false, true})
            for (int hours = 1; hours < 8; ++hours) {
                SCOPED_TRACE(testing::Message() << calendar.begin << ", " << hours << (stiff ? " stiff" : ""));
                hour = calendar.hour;
                start = calendar.begin + hours * hour;
                // One hour after the jump, so the expected value is 1000 (1 - exp(-1)), about
                // 632.1, for every calendar and delay.
                const double end = calendar.begin + (hours + 1) * hour;
                const double y = value_at_end(stiff, infusion, calendar.begin, 0.0, end, 1e-6, Xel_Relative);
                EXPECT_NEAR(y, 1000.0 * (1.0 - std::exp(-1.0)), 0.1);
            }
}

// f has no value beyond either end. The distance between them is rounded, and mustn't lead there.
TEST(OneCallSolvers, StayWithinTheRange)
{
    static double first, last;
    const Xel_ODE_System f = [](Integer, double x, const double[], double yp[], Xel_Comm*) {
        // One step beyond either end makes a root negative and the slope nan. Each root
        // contributes 2/3 of the length of the range, together 4/3.
        yp[0] = std::sqrt((x - first) / (last - first)) + std::sqrt((last - x) / (last - first));
    };
    for (const bool stiff : {false, true})
        for (int k = 0; k < 200; ++k) {
            SCOPED_TRACE(testing::Message() << stiff << " " << k);
            first = k % 2 == 0 ? -1000.0 / 3.0 : 0.1;
            last = std::sqrt(k + 1.0);
            // Every third range runs downwards. Numerators and denominators in f change sign
            // together, so its roots keep their values.
            if (k % 3 == 0) std::swap(first, last);
            const double y = value_at_end(stiff, f, first, 0.0, last, 1e-4, Xel_Mixed);
            EXPECT_NEAR(y / (last - first), 4.0 / 3.0, 1e-2);
        }
}

// Differences across the moment at which an infusion ends fit the solution on neither side.
TEST(OneCallSolvers, FollowWhatEndsAllAtOnce)
{
    static double end;
    const Xel_ODE_System infusion = [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
        // Before end y tends to 2, following 2 - exp(-x) from its start at 1. Afterwards it decays
        // to 0, and one unit of time later a factor exp(-1) has been applied.
        yp[0] = (x < end ? 2.0 : 0.0) - y[0];
    };
    for (const double tol : {1e-8, 1e-10, 1e-12})
        for (end = 0.7; end < 4.0; end += 0.3) {
            double x = 0.0, y = 1.0;
            ErrorRecord fail;
            d02cjc(1, infusion, &x, &y, end + 1.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            // The bound shrinks with the tolerance, to 2e-11 at 1e-12, so an error left by the
            // jump can't hide behind a fixed one.
            EXPECT_NEAR(y, (2.0 - std::exp(-end)) * std::exp(-1.0), 20.0 * tol) << end;
        }
}

// What reacts away or flows out comes to rest at the end of a root. Beyond it f has no value, or an infinite one.
TEST(OneCallSolvers, ComeToRestWhereFEnds)
{
    static double rate, rest, beyond;
    static int calls;
    const Xel_ODE_System f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        // What is left before coming to rest, positive on the side of the start for either sign of
        // rate.
        const double left = rate > 0.0 ? rest - y[0] : y[0] - rest;
        yp[0] = left < 0.0 ? beyond : rate * std::sqrt(left);
        if (++calls > 10000) yp[0] = nan;  // ends a run that would take days
    };
    // The root of what is left falls linearly, so rest is reached after 2 sqrt(|rest - start|) /
    // |rate|: at 200 in the first case and at about 10.6 in the second. Both ranges go on well
    // after that, so the solver has to stay at the edge.
    const struct {
        double rate, start, rest, end;
        Xel_ErrorControl control;
    } cases[] = {{0.01, 0.0, 1.0, 300.0, Xel_Mixed}, {-0.5, 8.0, 1.01325, 20.0, Xel_Relative}};
    for (const auto& c : cases)
        for (const double value : {nan, infinity}) {
            SCOPED_TRACE(testing::Message() << c.rest << " " << value);
            rate = c.rate;
            rest = c.rest;
            beyond = value;
            // The counter is shared by all runs, and without this the calls of earlier ones would
            // use up the limit.
            calls = 0;
            // Far stricter than the tolerance of 1e-6: the solution must settle at rest itself,
            // and value_at_end also demands that no error is reported.
            EXPECT_NEAR(value_at_end(false, f, 0.0, c.start, c.end, 1e-6, c.control), rest, 1e-12);
        }
}

}  // namespace
