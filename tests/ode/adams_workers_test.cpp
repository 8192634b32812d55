// The pieces of the Adams suite, called from outside.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "xel/frame.h"
#include "xel/internal/d02.h"

namespace {

// Integrates y'' = -y with an event where y = 0, answering all requests.
TEST(AdamsEngine, WorksOnArraysOfItsCaller)
{
    constexpr Integer n = 2;
    double y[n] = {1.0, 0.0}, ypout[n], yp[n], yy[n], wt[n], p[n], phi[16 * n], events[14] = {};
    double t = 0.0, tx = 0.0, rtol = 1e-8, atol = 1e-8, hnext = 0.0, tolfac = 1.0, tcurr = 0.0, gval = 0.0;
    Integer irevcm = 0, kg = 0, iflag = 0, nsucc = 0, nfail = 0, root_index = 0, root_kind = 0, weight = 0;
    Integer numbers[6] = {};
    Xel_Adams_State record{};
    Xel_Adams_Step& step = record.step_state;
    record.root_info.roots_on = record.root_info.close_roots = TRUE;
    do {
        d02qfx(&irevcm, &tx, &kg, gval, n, &t, y, 3.0, &rtol, &atol, &iflag, ypout, yp, yy, wt, p, phi, events,
               events + 1, events + 2, events + 5, events + 8, events + 9, events + 10, events + 11, events + 12,
               events + 13, 0.0, &hnext, &tolfac, &tcurr, 0.0, 1000, &nsucc, &nfail, numbers, numbers + 1, numbers + 2,
               numbers + 3, &root_index, &root_kind, 1, &weight, &record, &step, &record.root_info);
        double* const columns[] = {nullptr, ypout, ypout, phi + 5 * n, phi + 4 * n, phi + 4 * n, yp, yp};
        const double* const arguments[] = {nullptr, y, y, yy, phi + 3 * n, phi + 3 * n, p, yy};
        if (irevcm >= 9) {
            events[0] = gval = y[0];
        } else if (irevcm != 0) {
            columns[irevcm][0] = arguments[irevcm][1];
            columns[irevcm][1] = -arguments[irevcm][0];
        }
    } while (irevcm != 0);
    EXPECT_EQ(iflag, 4);
    EXPECT_NEAR(t, std::acos(0.0), 1e-6);
    EXPECT_NEAR(y[1], -1.0, 1e-6);

    double inside[2][n], slopes[2][n];
    d02qfs(tcurr - 0.1 * step.hold, inside[0], slopes[0], n, tcurr, yy, p, phi, &step);
    d02qfr(tcurr, yy, tcurr - 0.1 * step.hold, inside[1], slopes[1], n, n, step.k_last, phi, step.v_count,
           step.v_pending, step.gi_count, step.g_interp, step.alpha, step.gcoef, step.w, step.xold, p);
    EXPECT_EQ(inside[0][0], inside[1][0]);
    EXPECT_NEAR(inside[0][0], std::cos(tcurr - 0.1 * step.hold), 1e-6);
}

TEST(AdamsStart, FitsTheFirstStepToTheEquation)
{
    const struct {
        const char* what;
        double slope, rate;  // y' = slope + rate y, from y = 0 at t = 1 on
        double least, most;  // the step towards t = 3, with a weight of 0.01
    } cases[] = {{"nothing happens", 0.0, 0.0, 2.0, 2.0},
                 {"a slope", 0.5, 0.0, 0.02, 0.02},
                 {"fast decay", 0.0, -1e6, 1e-7, 1e-5}};
    for (const auto& c : cases) {
        const double y = 0.0, yp = c.slope, weight = 0.01;
        double spread, at, slopes, ahead, t = 1.0, h = 0.0;
        Integer irevcm = 0, requests = 0;
        Xel_Adams_State record{};
        for (;; ++requests) {
            d02qfp(&irevcm, 1, &t, 3.0, &y, &yp, &weight, 1, x02ajc(), 1e150, &spread, &at, &slopes, &ahead, &h,
                   &record);
            if (irevcm == 0) break;
            (irevcm == 3 ? ahead : slopes) = c.slope + c.rate * (irevcm == 3 ? y : at);
        }
        EXPECT_EQ(requests, 3) << c.what;
        EXPECT_GE(h, c.least * (1.0 - 1e-12)) << c.what;
        EXPECT_LE(h, c.most * (1.0 + 1e-12)) << c.what;
    }
}

TEST(EventZeros, EndOfASearchSaysWhatWasFound)
{
    const struct {
        const char* what;
        double (*f)(double);
        double from, to;
        Integer ending;
        double zero;
    } cases[] = {
        {"a crossing", [](double t) { return t * t - 2.0; }, 0.0, 2.0, 1, 1.4142135623730951},
        {"an exact zero", [](double t) { return t - 1.0; }, 0.0, 2.0, 2, 1.0},
        {"touching", [](double t) { return (t - 1.1) * (t - 1.1); }, 1.0, 1.3, 3, 1.1},
        {"touching beyond the middle", [](double t) { return (t - 1.1) * (t - 1.1); }, 1.0, 1.17, 3, 1.1},
        {"touching near an end", [](double t) { return (t - 1.1) * (t - 1.1); }, 1.0, 1.11, 3, 1.1},
        {"none", [](double t) { return 1.0 + t * t; }, -1.0, 2.0, 4, 0.0},
        {"a pole", [](double t) { return 1.0 / (t - 1.1); }, 0.0, 2.0, 5, 1.1},
    };
    for (const auto& c : cases) {
        double b = c.from, fb = c.f(b), point = c.to, value = c.f(point);
        Integer flag = 0;
        Xel_Adams_Zero search{};
        search.zf_stalltol = 1e-12;
        for (int calls = 0; calls < 600; ++calls) {
            d02qft(&b, &fb, &point, &value, 1e-15, 0.0, &flag, &search);
            if (flag != -1) break;
            value = c.f(point);
        }
        EXPECT_EQ(flag, c.ending) << c.what;
        EXPECT_TRUE(c.ending == 4 || std::abs(point - c.zero) < (c.ending == 3 ? 1e-6 : 1e-9)) << c.what << point;
    }
}

// Between samples on the way down and the end of the interval, where it is positive again.
TEST(CloseEvents, FunctionThatDipsBelowZeroIsSeenThere)
{
    const auto g = [](double t) { return (t - 1.3) * (t - 1.3) - 1e-6; };
    const double eps = x02ajc();
    Xel_Adams_Events info{};
    info.eps_safe = x02amc();
    info.eps_mach = eps;
    info.eps_half = std::sqrt(eps);
    info.eps_34 = std::pow(eps, 0.75);
    info.eps_78 = std::pow(eps, 0.875);
    info.t_none = 1.0 / std::sqrt(info.eps_safe);
    info.t_dir = 1.0;
    info.t_done = 1.0;
    info.t_right = 2.0;
    Xel_Adams_Zero zero{};
    double kept[21] = {2.0};
    Integer numbers[21] = {};
    Boolean flags[9] = {};
    const Xel_Adams_Step step{};
    double t = 1.0, left = 1.0, g_left = g(left), g_right = g(2.0), last_root = info.t_none, gap = info.t_none;
    double times[] = {1.0, 1.05, 1.1}, values[] = {g(1.0), g(1.05), g(1.1)}, from, to, y = 0.0, yp = 0.0, tg,
           value = 0.0;
    Integer candidate, next = 0, state = 0, history = -1, index = 0, kind = 1, irevcm = 0, kg, requests = -1;
    Boolean pending;
    const auto no_solution = [](double, double*, double*, Integer, double, const double*, const double*, const double*,
                                const Xel_Adams_Step*) {};
    do {
        d02qfg(&pending, &irevcm, &tg, &kg, value, 1, &t, &y, &yp, 2.0, &y, &y, &y, no_solution, 1, &g_left, &g_right,
               times, values, &left, &from, &to, &last_root, &gap, &candidate, &next, &state, &history, &index, &kind,
               &step, &info, &zero, kept, flags, numbers);
        value = g(tg);
    } while (++requests < 60 && pending);
    EXPECT_FALSE(pending);
    EXPECT_TRUE(info.root_found);
    EXPECT_EQ(state, -1);
    EXPECT_LT(std::abs(kept[0] - 1.3), 1e-3);
}

}  // namespace
