// The Adams suite: steps, settings, and calls in any order.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <string>

#include "ode/adams_integration.hpp"
#include "xel/frame.h"

using xel::test::AdamsIntegration;

namespace {

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

TEST(AdamsSuite, FollowsTheSolutionAtEveryPoint)
{
    // Both directions are covered, since signs of steps and comparisons of times differ between
    // them.
    for (const double end : {9.0, -9.0})
        for (const double tol : {1e-4, 1e-8, 1e-12}) {
            AdamsIntegration i(0.0);
            i.vectol = TRUE;
            i.atol[0] = i.atol[1] = i.rtol[0] = i.rtol[1] = tol;
            ASSERT_EQ(i.set_up(), XE_NOERROR);
            EXPECT_EQ(i.state, Xel_Continue);
            for (int k = 1; k <= 50; ++k) {
                const double point = end * k / 50;
                ASSERT_EQ(i.go_to(point), XE_NOERROR) << i.fail.message;
                EXPECT_EQ(i.t, point);
                EXPECT_LT(i.error(), 30.0 * tol);
                EXPECT_NEAR(i.opt.ypout[0], std::cos(i.t), 100.0 * tol);
                double y[2], yp[2];
                // The integrator may have gone past the output point, so tcurr rather than t ends
                // the last step. hlast carries the sign of the direction; going back by 0.3 of it
                // stays inside the step either way, where no extrapolation is reported.
                const double inside = i.opt.tcurr - 0.3 * i.opt.hlast;
                d02qzc(2, inside, 2, y, yp, &i.opt, &i.fail);
                ASSERT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
                EXPECT_NEAR(y[0], std::sin(inside), 30.0 * tol);
                EXPECT_NEAR(yp[0], std::cos(inside), 100.0 * tol);
            }
            EXPECT_LE(i.opt.order_last, 12);
            // A tight tolerance has to bring the order above 4; at 1e-4 more than 1 is enough.
            EXPECT_GT(i.opt.order_last, tol < 1e-5 ? 4 : 1);
        }
}

// As it was told, and as callers compute it, which differs by a rounding error now and then.
TEST(AdamsSuite, KnowsTheStartOfTheLastStep)
{
    AdamsIntegration i(0.0);
    i.single_step = TRUE;
    i.set_up();
    // The exact comparison ends the loop only if the last step lands on 30.0 itself.
    while (i.t != 30.0) {
        const double start = i.t, y_start = i.y[0];
        ASSERT_EQ(i.go_to(30.0), XE_NOERROR) << i.fail.message;
        double y, yp;
        // Both ways to write the start must give the stored solution bit for bit, even where tcurr
        // - hlast is rounded to a neighbouring number.
        for (const double at : {start, i.opt.tcurr - i.opt.hlast}) {
            d02qzc(2, at, 1, &y, &yp, &i.opt, &i.fail);
            EXPECT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
            EXPECT_EQ(y, y_start);
        }
        // Near t = 30 neighbouring doubles lie about 3.6e-15 apart, so 1e-12 is well beyond a
        // rounding error and counts as outside the step.
        d02qzc(2, start - 1e-12, 1, &y, &yp, &i.opt, &i.fail);
        EXPECT_EQ(i.fail.code, XW_EXTRAPOLATION);
    }
}

// f must not be evaluated beyond tcrit.
void half_circle(Integer neq, double t, const double y[], double yp[], Xel_Comm* comm)
{
    // Adds 1 for a call beyond 3, so nfun stays 0 as long as tcrit is kept.
    comm->nfun += t > 3.0;
    AdamsIntegration::circle(neq, t, y, yp, comm);
}

TEST(AdamsSuite, KeepsToItsSettings)
{
    AdamsIntegration i(0.0);
    i.f = half_circle;
    i.single_step = TRUE;
    i.crit = TRUE;
    i.tcrit = 3.0;
    // The sign of hmax doesn't matter: the steps go forward and are at most 0.1 long. From 0 to 3
    // that takes at least 30 of them.
    i.hmax = -0.1;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    Integer steps = 0;
    for (; i.t != 3.0; ++steps) {
        const double before = i.t;
        ASSERT_EQ(i.go_to(3.0), XE_NOERROR) << i.fail.message;
        EXPECT_GT(i.t, before);
        // The allowance covers the rounding of the subtraction.
        EXPECT_LE(i.t - before, 0.1 + 1e-15);
    }
    EXPECT_GE(steps, 30);
    EXPECT_EQ(i.comm.nfun, 0);
    EXPECT_LT(i.error(), 1e-5);
    // An output point beyond tcrit is refused before any step, so t is still 3.0 below.
    EXPECT_EQ(i.go_to(3.1), XE_TOUT_TCRIT);

    // A jump of the solution, and on with other tolerances.
    i.y[0] = std::sin(1.0);
    i.y[1] = std::cos(1.0);
    // The past steps belong to the old solution, so a jump needs a restart. From t = 3 with the
    // values of the circle at 1, the solution is sin(t - 2), which gives sin(2) at t = 4.
    i.state = Xel_ReStart;
    // The next target, 4, lies beyond tcrit.
    i.crit = FALSE;
    i.rtol[0] = i.atol[0] = 1e-10;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    while (i.t != 4.0) ASSERT_EQ(i.go_to(4.0), XE_NOERROR) << i.fail.message;
    EXPECT_NEAR(i.y[0], std::sin(2.0), 1e-8);
}

TEST(AdamsSuite, TellsWhyItStops)
{
    AdamsIntegration limited(0.0);
    limited.set_up();
    limited.go_to(0.1);
    limited.max_step = 5;
    // After the first setup state is Xel_Continue, so this one changes the limit in the middle of
    // the integration.
    limited.set_up();
    Integer calls = 0;
    while (limited.go_to(5.0) == XE_MAX_STEP && calls < 100) ++calls;
    // The calls go on from where the limit stopped the one before; more than two stops show that
    // progress was kept. The bound of 100 ends the loop if there is none.
    EXPECT_GT(calls, 2);
    EXPECT_EQ(limited.t, 5.0);
    EXPECT_LT(limited.error(), 1e-4);

    AdamsIntegration stiff(0.0);
    // The solution stays close to the smooth sin t, but the factor -1e4 forces steps of the order
    // of 1e-4 for stability. The 500 steps allowed can't reach 5, and the reason given must be
    // stiffness rather than the limit.
    stiff.f = [](Integer, double t, const double y[], double yp[], Xel_Comm*) {
        yp[0] = -1e4 * (y[0] - std::sin(t)) + std::cos(t);
        yp[1] = -y[0];
    };
    stiff.max_step = 500;
    stiff.set_up();
    EXPECT_EQ(stiff.go_to(5.0), XE_STIFF_PROBLEM);

    // Starts at 0.5 because sin 0 = 0 would leave a zero weight once atol is 0.
    AdamsIntegration exact(0.5);
    exact.atol[0] = 0.0;
    exact.rtol[0] = 5e-16;
    exact.set_up();
    EXPECT_EQ(exact.go_to(5.0), XE_ODE_TOL);
    // When the tolerance is finer than rounding allows, tolfac says by what factor to enlarge it.
    EXPECT_GT(exact.opt.tolfac, 1.0);
    exact.rtol[0] *= 2.0 * exact.opt.tolfac;
    exact.state = Xel_Continue;
    exact.set_up();
    // A factor that was enough at one point may be too small further on, so the tolerance is
    // raised as often as the integrator asks.
    for (calls = 0; exact.go_to(5.0) == XE_ODE_TOL && calls < 50; ++calls) {
        exact.rtol[0] *= 2.0 * exact.opt.tolfac;
        exact.set_up();
    }
    EXPECT_EQ(exact.t, 5.0);
    EXPECT_LT(exact.error(), 1e-12);

    AdamsIntegration vanishing(0.0);
    vanishing.atol[0] = 0.0;
    vanishing.set_up();
    // y[0] starts at sin 0 = 0, and without an absolute tolerance its weight is 0.
    EXPECT_EQ(vanishing.go_to(1.0), XE_WEIGHT_ZERO);
    EXPECT_EQ(vanishing.fail.errnum, 0);
}

TEST(AdamsSuite, PassesNoErrorThatIsNotANumber)
{
    // The first function gives 0/0 at the start, the second a NaN beyond 0.5. The third has the
    // solution 1 / (1 - t) with a pole at 1, hence the bound on t below.
    const Xel_ODE_System faulty[] = {
        [](Integer, double t, const double y[], double yp[], Xel_Comm*) { yp[0] = y[0] / t, yp[1] = 0.0; },
        [](Integer, double t, const double*, double yp[], Xel_Comm*) { yp[0] = 1.0, yp[1] = t > 0.5 ? nan : 1.0; },
        [](Integer, double, const double y[], double yp[], Xel_Comm*) { yp[0] = 1.0, yp[1] = y[1] * y[1]; },
    };
    for (const Xel_ODE_System f : faulty) {
        AdamsIntegration i(0.0);
        i.f = f;
        // Room for many tiny steps, so that the limit on steps doesn't end the call first.
        i.max_step = 100000;
        i.set_up();
        EXPECT_EQ(i.go_to(2.0), XE_ODE_TOL) << i.fail.message;
        EXPECT_LE(i.t, 1.001);
        EXPECT_TRUE(std::isfinite(i.y[0]) && std::isfinite(i.y[1]));
        // Where no step was made, ypout may hold the NaN of the start.
        EXPECT_TRUE(i.t == 0.0 || std::isfinite(i.opt.ypout[1]));
        double y[2], yp[2];
        d02qzc(2, i.opt.tcurr, 2, y, yp, &i.opt, &i.fail);
        EXPECT_TRUE(i.fail.code == XE_NO_STEPS || std::isfinite(y[0]));
    }
    AdamsIntegration endless(0.0);
    endless.f = [](Integer, double, const double*, double yp[], Xel_Comm*) { yp[0] = yp[1] = 0.0; };
    endless.set_up();
    // An infinite target is refused although the constant solution would allow steps of any
    // length.
    EXPECT_EQ(endless.go_to(std::numeric_limits<double>::infinity()), XE_ODE_TOL);
    EXPECT_EQ(endless.y[1], 1.0);
}

TEST(AdamsCalls, NothingButARestartFollowsAnException)
{
    // Static, so that the lambda can use it without a capture and still convert to the plain
    // function pointer that f is.
    static double limit;
    const auto limited = [](Integer neqf, double t, const double y[], double yp[], Xel_Comm* comm) {
        if (t > limit) throw t;
        AdamsIntegration::circle(neqf, t, y, yp, comm);
    };
    for (const double before : {0.0, 1.0}) {  // in the first call, and in a later one
        SCOPED_TRACE(before);
        AdamsIntegration i(0.0);
        i.f = limited;
        i.set_up();
        limit = 2.0;
        // A call with tout equal to t would be refused, so the first round goes straight to the
        // exception.
        if (before > 0.0) {
            ASSERT_EQ(i.go_to(before), XE_NOERROR);
        }
        const double y[] = {i.y[0], i.y[1]};
        EXPECT_THROW(i.go_to(3.0), double);
        limit = 10.0;
        i.t = before;
        std::copy_n(y, 2, i.y);
        // Putting t and y back isn't enough, as the record was left in the middle of a step. Only
        // the restart below makes it usable again.
        i.set_up();  // state is Xel_Continue
        EXPECT_EQ(i.go_to(3.0), XE_T_CHANGED);
        i.state = Xel_ReStart;
        i.set_up();
        EXPECT_EQ(i.go_to(3.0), XE_NOERROR) << i.fail.message;
        EXPECT_LT(i.error(), 1e-4);
    }
}

TEST(AdamsCalls, OutOfOrderAreToldAsSuch)
{
    const auto event = [](Integer, double t, const double*, const double*, Integer, Xel_Comm*) { return t - 99.0; };
    const struct {
        const char* before;
        std::function<void(AdamsIntegration&)> prepare;
        // Expected codes of a setup with Xel_Continue, of an integration to 2.0 and of an
        // interpolation at tcurr, in that order.
        Integer settings, integrate, interpolate;  // what the next call of each function says
    } cases[] = {
        {"nothing", [](AdamsIntegration&) {}, XE_STATE, XE_NO_SETUP, XE_NO_INTEGRATE},
        {"a setup", [](AdamsIntegration& i) { i.set_up(); }, XE_NOERROR, XE_NOERROR, XE_NO_INTEGRATE},
        {"a setup that failed", [](AdamsIntegration& i) { i.rtol[0] = -1.0, i.set_up(), i.rtol[0] = 1e-6; }, XE_NOERROR,
         XE_SETUP_ERROR, XE_NO_INTEGRATE},
        {"a setup without equations", [](AdamsIntegration& i) { i.neqf = 0, i.set_up(), i.neqf = 2; }, XE_STATE,
         XE_SETUP_ERROR, XE_NO_INTEGRATE},
        {"a call that was refused", [](AdamsIntegration& i) { i.set_up(), i.go_to(i.t); }, XE_NOERROR, XE_NOERROR,
         XE_NO_STEPS},
        {"a step", [](AdamsIntegration& i) { i.set_up(), i.go_to(1.0); }, XE_NOERROR, XE_NOERROR, XE_NOERROR},
        {"the release", [](AdamsIntegration& i) { i.set_up(), i.go_to(1.0), d02qyc(&i.opt); }, XE_STATE, XE_NO_SETUP,
         XE_NO_INTEGRATE},
        {"missing events", [&](AdamsIntegration& i) { i.neqg = 1, i.set_up(); }, XE_NOERROR, XE_NO_G_FUN,
         XE_NO_INTEGRATE},
        {"another size", [&](AdamsIntegration& i) { i.set_up(), i.go_to(1.0), i.neqf = 1; }, XE_NEQF_CHANGED, XE_NEQF,
         XE_NEQF},
        {"another t", [&](AdamsIntegration& i) { i.set_up(), i.go_to(1.0), i.t = 0.9; }, XE_NOERROR, XE_T_CHANGED,
         XE_NOERROR},
        {"a turn", [&](AdamsIntegration& i) { i.set_up(), i.go_to(3.0); }, XE_NOERROR, XE_DIRECTION_CHANGE, XE_NOERROR},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string("after ") + c.before);
        // Three objects are prepared alike because a call may change the record, and the codes are
        // meant for the first call after the preparation.
        AdamsIntegration a(0.0), b(0.0), d(0.0);
        c.prepare(a);
        // Asks for a continuation, which must be refused when there is nothing to continue.
        a.state = Xel_Continue;
        EXPECT_EQ(a.set_up(), c.settings);
        c.prepare(b);
        EXPECT_EQ(b.go_to(2.0), c.integrate);
        c.prepare(d);
        double y[2], yp[2];
        d02qzc(d.neqf, d.opt.tcurr, 1, y, yp, &d.opt, &d.fail);
        EXPECT_EQ(d.fail.code, c.interpolate);
    }
    // New settings don't make an integration go on that has not begun.
    for (const bool is_limited : {false, true}) {
        // The first setup turns state into Xel_Continue before a step is made. The second must not
        // take that for an integration under way. With the limit of 5, steps were made and a call
        // refused in between.
        AdamsIntegration a(0.0);
        std::memset(&a.opt, 0, sizeof a.opt);
        a.max_step = is_limited ? 5 : 0;
        a.set_up();
        if (is_limited) {
            EXPECT_EQ(a.go_to(2.0), XE_MAX_STEP);
            EXPECT_EQ(a.go_to(a.t), XE_T_SAME_TOUT);
        }
        a.max_step = 0;
        a.set_up();
        EXPECT_EQ(a.go_to(2.0), XE_NOERROR);
        EXPECT_LT(a.error(), 1e-4);
    }
    AdamsIntegration i(0.0);
    d02qyc(&i.opt);  // frees nothing that isn't ours
    // An event function is given while neqg is 0, so it has no effect on the integration.
    i.g = event;
    i.set_up();
    i.go_to(1.0);
    double y[3], yp[3];
    d02qzc(2, 1.0, 3, y, yp, &i.opt, &i.fail);
    EXPECT_EQ(i.fail.code, XE_NWANT_GT);
    // Extrapolation is only a warning, and the values are still delivered.
    d02qzc(2, i.opt.tcurr + 1e-3, 2, y, yp, &i.opt, &i.fail);
    EXPECT_EQ(i.fail.code, XW_EXTRAPOLATION);
    EXPECT_NEAR(y[0], std::sin(i.opt.tcurr + 1e-3), 1e-5);
    i.state = Xel_Continue;
    i.vectol = TRUE;
    EXPECT_EQ(i.set_up(), XE_VECTOL_CHANGED);
    i.vectol = FALSE;
    // Neither TRUE nor FALSE, so it is refused.
    i.crit = 7;
    EXPECT_EQ(i.set_up(), XE_BOOL_NOT_SET);
    i.crit = TRUE;
    i.tcrit = std::nan("");
    EXPECT_EQ(i.set_up(), XE_BAD_PARAM);
    i.crit = FALSE;
    i.atol[0] = 0.0;
    // With atol 0 the least relative tolerance accepted is 4 times x02ajc(). The limit itself
    // passes, and a thousandth less does not.
    i.rtol[0] = 4.0 * x02ajc();
    EXPECT_EQ(i.set_up(), XE_NOERROR);
    i.rtol[0] *= 0.999;
    EXPECT_EQ(i.set_up(), XE_REAL_LT_COND);
}

}  // namespace
