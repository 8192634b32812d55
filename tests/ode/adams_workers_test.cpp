// The pieces of the Adams suite, called from outside.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "ode/adams_integration.hpp"
#include "support/twins.hpp"
#include "xel/frame.h"
#include "xel/internal/d02.h"

using namespace xel::test;

namespace {

// Integrates y'' = -y with an event where y = 0, answering all requests.
TEST(AdamsEngine, WorksOnArraysOfItsCaller)
{
    // The solution is y = (cos t, -sin t). Its first component vanishes at pi / 2, where the
    // second is -1. The arrays that a setup would provide are local here, with one cell per
    // quantity in events because there is one event function.
    constexpr Integer n = 2;
    double y[n] = {1.0, 0.0}, ypout[n], yp[n], yy[n], wt[n], p[n], phi[16 * n], events[14] = {};
    double t = 0.0, tx = 0.0, rtol = 1e-8, atol = 1e-8, hnext = 0.0, tolfac = 1.0, tcurr = 0.0, gval = 0.0;
    Integer irevcm = 0, kg = 0, iflag = 0, nsucc = 0, nfail = 0, root_index = 0, root_kind = 0, weight = 0;
    Integer numbers[6] = {};
    Xel_Adams_State record{};
    Xel_Adams_Step& step = record.step_state;
    // No setup is called, so the events are switched on in the record by hand.
    record.root_info.roots_on = record.root_info.close_roots = TRUE;
    do {
        d02qfx(&irevcm, &tx, &kg, gval, n, &t, y, 3.0, &rtol, &atol, &iflag, ypout, yp, yy, wt, p, phi, events,
               events + 1, events + 2, events + 5, events + 8, events + 9, events + 10, events + 11, events + 12,
               events + 13, 0.0, &hnext, &tolfac, &tcurr, 0.0, 1000, &nsucc, &nfail, numbers, numbers + 1, numbers + 2,
               numbers + 3, &root_index, &root_kind, 1, &weight, &record, &step, &record.root_info);
        // For requests 1 to 7, columns tells where the slopes go and arguments at which solution
        // they are taken. Request 3, for example, wants the slopes at yy in column 5 of phi. Entry
        // 0 isn't used, since 0 means the engine has finished.
        double* const columns[] = {nullptr, ypout, ypout, phi + 5 * n, phi + 4 * n, phi + 4 * n, yp, yp};
        const double* const arguments[] = {nullptr, y, y, yy, phi + 3 * n, phi + 3 * n, p, yy};
        if (irevcm >= 9) {
            // From 9 on the request is for the value of the event function, here y[0].
            events[0] = gval = y[0];
        } else if (irevcm != 0) {
            columns[irevcm][0] = arguments[irevcm][1];
            columns[irevcm][1] = -arguments[irevcm][0];
        }
    } while (irevcm != 0);
    // The target was 3.0, so the engine must have stopped early, at the event.
    EXPECT_EQ(iflag, 4);
    EXPECT_NEAR(t, std::acos(0.0), 1e-6);
    EXPECT_NEAR(y[1], -1.0, 1e-6);

    double inside[2][n], slopes[2][n];
    // The same interpolation twice, once from the step record and once from its fields passed
    // singly; the results must agree to the last bit. A tenth of a step back from tcurr lies
    // within the last step.
    d02qfs(tcurr - 0.1 * step.hold, inside[0], slopes[0], n, tcurr, yy, p, phi, &step);
    d02qfr(tcurr, yy, tcurr - 0.1 * step.hold, inside[1], slopes[1], n, n, step.k_last, phi, step.v_count,
           step.v_pending, step.gi_count, step.g_interp, step.alpha, step.gcoef, step.w, step.xold, p);
    EXPECT_EQ(inside[0][0], inside[1][0]);
    EXPECT_NEAR(inside[0][0], std::cos(tcurr - 0.1 * step.hold), 1e-6);
}

TEST(AdamsStart, FitsTheFirstStepToTheEquation)
{
    // With no slope the step covers the whole way, 3 - 1 = 2. With a slope of 0.5 the solution
    // moves by one weight in 0.01 / 0.5 = 0.02. In the decay the slope at the start is 0 too, so
    // only the probes reveal the rate, and the step must come out near 1 / 1e6.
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
            // Left before requests is raised, so it counts the answers only. Request 3 wants the
            // slope at y itself in ahead; the others want it at the trial point, in slopes.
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
    // The three touching cases have the same zero at 1.1 without a change of sign. It lies before
    // the middle 1.15 of the first interval, beyond the middle 1.085 of the second and close to
    // the right end of the third. The pole changes sign as well but must not pass for a crossing.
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
        // The search starts with the values at both ends known. From then on a flag of -1 asks for
        // the value at point.
        double b = c.from, fb = c.f(b), point = c.to, value = c.f(point);
        Integer flag = 0;
        Xel_Adams_Zero search{};
        search.zf_stalltol = 1e-12;
        // The bound keeps a search that doesn't settle from hanging the test; flag is then still
        // -1 and the check below fails.
        for (int calls = 0; calls < 600; ++calls) {
            d02qft(&b, &fb, &point, &value, 1e-15, 0.0, &flag, &search);
            if (flag != -1) break;
            value = c.f(point);
        }
        EXPECT_EQ(flag, c.ending) << c.what;
        // Around a double zero the function is flat: 1e-6 away it is only 1e-12. A touching zero
        // therefore can't be placed as sharply as a crossing. Without a zero, point is not
        // checked.
        EXPECT_TRUE(c.ending == 4 || std::abs(point - c.zero) < (c.ending == 3 ? 1e-6 : 1e-9)) << c.what << point;
    }
}

// Between samples on the way down and the end of the interval, where it is positive again.
TEST(CloseEvents, FunctionThatDipsBelowZeroIsSeenThere)
{
    // Negative only between 1.299 and 1.301, while it is about 0.09 at 1 and 0.49 at 2, so the
    // signs at the ends say nothing of the dip.
    const auto g = [](double t) { return (t - 1.3) * (t - 1.3) - 1e-6; };
    const double eps = x02ajc();
    Xel_Adams_Events info{};
    // The search is called without the integrator, so the thresholds it reads from the record are
    // filled in here.
    info.eps_safe = x02amc();
    info.eps_mach = eps;
    info.eps_half = std::sqrt(eps);
    info.eps_34 = std::pow(eps, 0.75);
    info.eps_78 = std::pow(eps, 0.875);
    // A time far outside the interval stands for none; last_root and gap start with it.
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
    // The three samples fall, about 0.09, 0.0625 and 0.04, which hints at a minimum further on.
    double times[] = {1.0, 1.05, 1.1}, values[] = {g(1.0), g(1.05), g(1.1)}, from, to, y = 0.0, yp = 0.0, tg,
           value = 0.0;
    Integer candidate, next = 0, state = 0, history = -1, index = 0, kind = 1, irevcm = 0, kg, requests = -1;
    Boolean pending;
    // The event function depends on t alone, so the search needs no interpolated solution and this
    // does nothing.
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
    // Less than 1e-3 from 1.3 means inside the dip, where the function is negative.
    EXPECT_LT(std::abs(kept[0] - 1.3), 1e-3);
}

// ---- Workers beside the integrator ----

double crossing(Integer, double, const double y[], const double[], Integer k, Xel_Comm*) { return y[k - 1] - 0.25 * k; }

// A step of the integrator with an event in it, done again from where it began.
TEST(AdamsWorkers, DoWhatTheIntegratorDoes)
{
    // The other function, sin t - 0.25, vanishes at about 0.25 and 2.89, outside the way from 0.6
    // to 2, so only one event is met.
    constexpr Integer n = 2, events = 2;
    AdamsIntegration i(0.6);  // y[0] - 0.25 and y[1] - 0.5, which is 0 at pi / 3
    i.g = crossing;
    i.neqg = events;
    i.single_step = TRUE;
    ASSERT_EQ(i.set_up(), XE_NOERROR);
    Xel_Adams_State& s = i.opt;
    Xel_Adams_State before;
    std::vector<double> work, g_values;
    std::vector<Integer> g_states;
    double t;
    do {
        // The assignment copies the pointers in the record but not what they point to, so the
        // arrays that the step overwrites are saved separately. Which step holds the event isn't
        // known beforehand, so the state is saved ahead of each one.
        before = s;
        work.assign(s.work, s.work + 21 * n);
        g_values.assign(s.ev_reals5, s.ev_reals5 + 5 * events);
        g_states.assign(s.ev_ints, s.ev_ints + events);
        t = i.t;
        ASSERT_EQ(i.go_to(2.0), XE_NOERROR);
    } while (!s.at_root);
    // The replay below makes one step, so the call that found the event must have made exactly one
    // too.
    ASSERT_EQ(s.nsucc, before.nsucc + 1);

    // The step
    std::copy_n(s.work + 3 * n, n, &work[3 * n]);  // the weights
    Xel_Adams_Step& m = before.step_state;
    // The work array is cut into columns of n: five single ones and the 16 of phi, 21 in all.
    double *const slopes = &work[0], *const yp = &work[n], *const y = &work[2 * n], *const weights = &work[3 * n],
                  *const p = &work[4 * n], *const phi = &work[5 * n], tx, eps = 1.0;
    Integer irevcm = 0;
    do {
        d02qfq(&irevcm, &tx, n, y, &before.tcurr, &before.hnext, &eps, weights, &m.start, &m.hold, &m.k, &m.k_last,
               &before.crash, phi, p, yp, m.psi, m.alpha, m.beta, m.sigma, m.v, m.w, m.gcoef, &m.start_phase, &m.n_same,
               &m.plain_sum, &m.n_attempts, m.two_eps, 0.0, &m.xold, &m.k_coef, &m.v_count, m.v_pending, &m.gi_count,
               m.g_interp, &before.nsucc, &before.nfail, &before);
        // Request 6 wants the slopes at the predicted solution p, the others at y. Both go to yp.
        if (irevcm != 0) i.f(n, tx, irevcm == 6 ? p : y, yp, nullptr);
    } while (irevcm != 0);

    // The search in it
    double *const g = g_values.data(), *const unused = nullptr, at[n], value = 0.0;
    Integer k;
    // The step left irevcm at 0, which is what starts the search. The saved values are five
    // stretches of one number per event function; the places for data not needed here get null.
    do {
        d02qfv(&irevcm, &tx, &k, value, n, &t, at, slopes, 2.0, before.tcurr, y, p, phi, d02qfs, events, g, g + events,
               g + 2 * events, unused, unused, g + 3 * events, unused, unused, g + 4 * events, unused, nullptr, nullptr,
               g_states.data(), nullptr, &before.root_index, &before.root_kind, &before.zf_flag, &before, &m,
               &before.root_info);
        if (irevcm != 0) value = crossing(n, tx, at, slopes, k, nullptr);
    } while (irevcm != 0);

    // Gathers what a run leaves behind, arrays and scalars, so that replay and integrator are
    // compared exactly and not within a tolerance.
    const auto left = [](const Xel_Adams_State& of, const double* vectors, const double* values, const Integer* states,
                         double time, const double* solution) {
        return left_of(Out(std::vector(vectors, vectors + 21 * n)), Out(std::vector(values, values + 5 * events)),
                       Out(std::vector(states, states + events)),
                       Out(std::vector{of.tcurr, of.hnext, time, solution[0], solution[1]}),
                       Out(std::vector{of.root_index, of.root_kind}));
    };
    EXPECT_EQ(left(before, work.data(), g, g_states.data(), t, at), left(s, s.work, s.ev_reals5, s.ev_ints, i.t, i.y));

    const double inside = s.tcurr - 0.3 * s.hlast;
    // The record and the replayed arrays describe the same step, so both interpolations must give
    // the same values.
    EXPECT_EQ(left_by(d02qzz, inside, Out(1), Out(1), 1, n, s.tcurr, y, p, phi, &m),
              left_by(d02qzc, n, inside, 1, Out(1), Out(1), &s, &i.fail));
}

// The first of two functions is zero at the start, the second one changes its sign at the end.
TEST(AdamsWorkers, FindEventsAtBothEnds)
{
    Xel_Adams_State s{};
    Xel_Adams_Events& info = s.root_info;
    // A recognisable mark for no root yet, which shows up in last_root below.
    info.t_none = -1.0;
    double g[] = {0.0, -3.0}, t_left[2], last_root[2], g_last[2], gap[2], t = 1.5;
    // Index and kind start with values that can't be right, so the check shows that they were set.
    Integer index = 7, kind = 7, history[2], states[2];
    d02qfw(2, &index, &kind, t_left, g, last_root, gap, g_last, history, states, t, &info);
    // The first function is reported as a root at 1.5 with state 2. The second has its value -3
    // and the time 1.5 on record, and no root.
    EXPECT_EQ(left_of(Out(std::vector{index, kind, states[0], states[1]}),
                      Out(std::vector{t_left[1], g_last[1], last_root[0], last_root[1]})),
              numbers({1, 1, 2, 0, 1.5, -3, 1.5, -1}));

    // At t = 3 the first one is still zero. The first call only asks for its value.
    Integer irevcm = 0, k = 0;
    // The 7.0 must be ignored. Then 0.0 is the value of the first function and 5.0 that of the
    // second, which was -3 before.
    for (const double value : {7.0, 0.0, 5.0})
        d02qfu(&irevcm, &k, value, 2, &index, &kind, g, last_root, gap, g_last, states, 3.0, &s, &info);
    EXPECT_EQ(irevcm, 0);
    // The second function is reported, with its root at 3. The first is still zero but is not
    // reported anew: its last root stays at 1.5.
    EXPECT_EQ(left_of(Out(std::vector{index, kind, states[0], states[1]}),
                      Out(std::vector{g[1], g_last[1], last_root[0], last_root[1]})),
              numbers({2, 1, 2, 1, 5, 5, 1.5, 3}));
}

}  // namespace
