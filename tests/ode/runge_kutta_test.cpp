// The Runge-Kutta suite: its formulas, what happens between and after steps, and calls in any order.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <limits>
#include <string>
#include <tuple>

#include "support/twins.hpp"
#include "xel/internal/d02.h"

using namespace xel::test;

namespace {

// Outputs that start as nan betray a call that did not write them, since a comparison with nan
// fails.
constexpr double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();
constexpr Xel_RK_Method pairs[] = {Xel_RK_2_3, Xel_RK_4_5, Xel_RK_7_8};

// y = (cos t, -sin t)
void circle(Integer, double, const double y[], double yp[], Xel_Comm*)
{
    // The first slope is -sin t, which is y[1], and the second is -cos t, which is -y[0]. Time
    // does not enter.
    yp[0] = y[1];
    yp[1] = -y[0];
}

// A record as uninitialised memory may look.
struct State : Xel_RK_State {
    // The cast to the base limits the fill to the C record. Bytes of 0xA5 rather than zero keep an
    // unset record from passing for a cleared one.
    State() { std::memset(static_cast<void*>(static_cast<Xel_RK_State*>(this)), 0xA5, sizeof(Xel_RK_State)); }
    // This runs for every record, so d02ppc also meets records that were never set up, whose setup
    // failed, or that were released before.
    ~State() { d02ppc(this); }
    State(const State&) = delete;
};

// One integration of two equations with its outputs. They stay here between calls, so a test can
// compare the point before a step with the one after it.
struct Integration {
    State state;
    ErrorRecord fail;
    double t = nan, y[2] = {nan, nan}, yp[2] = {nan, nan}, largest[2] = {nan, nan};
    Xel_ODE_System f = circle;

    // The start is the point of the circle at the time from, so error() holds wherever an
    // integration begins. A first step of zero leaves its length to the integrator.
    void set_up(Xel_RK_Method method, Xel_RK_Task task, double from, double to, double tol = 1e-6,
                Xel_ErrorAssess assess = Xel_ErrorAssess_off, double first = 0.0)
    {
        const double start[] = {std::cos(from), -std::sin(from)}, thresholds[] = {1e-3, 1e-3};
        // Releasing first lets one object be set up several times without losing the memory of the
        // previous setup. On the first call the record still holds the filler bytes.
        d02ppc(&state);
        d02pvc(2, from, start, to, tol, thresholds, method, task, assess, first, &state, &fail);
    }
    // For a setup with Xel_RK_range. The code is returned so that a test can loop on it, and the
    // message stays in fail.
    Integer go_to(double point)
    {
        d02pcc(2, f, point, &t, y, yp, largest, &state, nullptr, &fail);
        return fail.code;
    }
    // For a setup with Xel_RK_onestep. The integrator chooses how far to go, and t tells where it
    // arrived.
    Integer step()
    {
        d02pdc(2, f, &t, y, yp, &state, nullptr, &fail);
        return fail.code;
    }
    // The distance from (cos t, -sin t) at the time reached. It means something for circle and for
    // other systems with that solution in y. A y left at nan gives nan, which fails every bound.
    double error() const { return std::hypot(y[0] - std::cos(t), y[1] + std::sin(t)); }
};

TEST(RungeKuttaPairs, SatisfyConditionsOfTheirOrders)
{
    // The tables of coefficients depend on these constants of the machine, so d02pvy comes before
    // d02pvz.
    Xel_RK_Machine machine;
    d02pvy(&machine);
    for (Integer method = 1; method <= 3; ++method) {
        SCOPED_TRACE(method);
        Integer columns;
        Boolean keep;
        Xel_RK_Pair pair;
        Xel_RK_Constants constants;
        d02pvz(method, &columns, &keep, &pair, &constants, &machine);
        const Integer stages = pair.n_stages, order = constants.order;
        for (Integer i = 0; i < stages; ++i) {
            double row = 0.0;
            // The pairs are explicit: stage i uses the stages before it, so the sum stops short of
            // the diagonal. It must give the time c[i] at which the stage is evaluated.
            for (Integer j = 0; j < i; ++j) row += pair.a[i][j];
            EXPECT_NEAR(row, pair.c[i], 1e-13) << i;
        }
        // Where the last stage is evaluated at the new point, its row of a holds the weights of
        // the formula that advances the solution, and bhat is not consulted.
        const double* const advancing = constants.fsal ? pair.a[stages - 1] : pair.bhat;
        // Tests one row of weights up to order p, as a quadrature and as a quadrature of inner
        // integrals.
        const auto expect_order = [&](const double weights[], Integer p) {
            // Integrals of t^q, and of t^q times an integral of t^r up to t.
            for (Integer q = 0; q < p; ++q) {
                double sum = 0.0;
                // A stage at time 0 counts in full for q = 0, because std::pow(0, 0) is 1. For q =
                // 2 the sum must be 1 / 3.
                for (Integer i = 0; i < stages; ++i) sum += weights[i] * std::pow(pair.c[i], q);
                EXPECT_NEAR(sum, 1.0 / (q + 1), 1e-13) << p << ' ' << q;
                // r starts at 1 because for r = 0 the inner sum is c[i], which leads back to the
                // condition above. For q = 0 and r = 1 the value is 1 / (2 * 3) = 1 / 6, needed
                // from order 3 on.
                for (Integer r = 1; q + r + 2 <= p; ++r) {
                    double nested = 0.0;
                    for (Integer i = 0; i < stages; ++i)
                        for (Integer j = 0; j < i; ++j)
                            nested += weights[i] * std::pow(pair.c[i], q) * pair.a[i][j] * std::pow(pair.c[j], r);
                    EXPECT_NEAR(nested, 1.0 / ((r + 1.0) * (q + r + 2.0)), 1e-13) << p << ' ' << q << ' ' << r;
                }
            }
        };
        expect_order(pair.b, order);
        // The solution is carried on with the formula of the higher order, and the difference from
        // the other one serves as the error.
        expect_order(advancing, order + 1);
    }
}

TEST(RungeKuttaRange, ReachesEveryPointInEitherDirection)
{
    for (const Xel_RK_Method pair : pairs)
        for (const double end : {7.0, -7.0}) {
            SCOPED_TRACE(std::to_string(pair) + " to " + std::to_string(end));
            Integration i;
            i.set_up(pair, Xel_RK_range, 0.0, end);
            for (int k = 1; k <= 70; ++k) {
                // The last point is the end itself, not a product that might round past it, since
                // points beyond the end are refused.
                const double point = k == 70 ? end : end * k / 70;
                Integer code = i.go_to(point);
                // The complaint does not end the integration. The same point is asked for again,
                // and a second complaint would fail the assertion below.
                if (code == XE_RK_PCC_METHOD) code = i.go_to(point);  // too many points, for one pair
                ASSERT_EQ(code, XE_NOERROR) << i.fail.message;
                // Equality without a margin: the time reported is the point asked for, not one
                // computed from steps.
                EXPECT_EQ(i.t, point);
                EXPECT_LT(i.error(), 1e-4);
                EXPECT_NEAR(i.yp[0], i.y[1], 1e-4);
            }
            // The cosine starts at 1 and does not exceed it, so its largest magnitude is known
            // without looking at the steps.
            EXPECT_NEAR(i.largest[0], 1.0, 1e-4);
            // Once the end is reached there is nothing left to integrate, and asking for it again
            // has a code of its own.
            EXPECT_EQ(i.go_to(end), XE_RK_TGOT_EQ_TEND);
            EXPECT_EQ(i.state.stat_cost, pair == Xel_RK_2_3 ? 3 : pair == Xel_RK_4_5 ? 7 : 13);
        }
}

TEST(RungeKuttaSteps, InterpolantJoinsBothEnds)
{
    // Xel_RK_7_8 is left out; the interpolant is tested for the two pairs of lower order.
    for (const Xel_RK_Method pair : {Xel_RK_2_3, Xel_RK_4_5}) {
        Integration i;
        i.set_up(pair, Xel_RK_onestep, 1.0, 10.0);
        double before[2], slope_before[2], t_before = 1.0;
        for (int step = 0; step < 8; ++step) {
            // Copied on every pass, so that after the loop these hold the start of the eighth
            // step. The first pass copies nan, which the later ones replace.
            std::memcpy(before, i.y, sizeof before);
            std::memcpy(slope_before, i.yp, sizeof slope_before);
            t_before = i.t;
            ASSERT_EQ(i.step(), XE_NOERROR) << i.fail.message;
        }
        const auto look = [&](double t, Integer nwant, double y[2], double yp[2]) {
            d02pxc(2, t, Xel_SolDer, nwant, y, yp, circle, &i.state, nullptr, &i.fail);
            EXPECT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
        };
        double y[2] = {nan, nan}, yp[2] = {nan, nan};
        // One component is asked for at the end of the step. It must match the step's own result
        // bit for bit, and y[1] must stay untouched.
        look(i.t, 1, y, yp);
        EXPECT_EQ(y[0], i.y[0]);
        EXPECT_EQ(yp[0], i.yp[0]);
        EXPECT_TRUE(std::isnan(y[1]));
        // Read after the first look, so that evaluations made once to prepare the interpolant do
        // not count against the looks that follow.
        const Integer evaluations = i.state.stat_evals;
        // The start of the step is the other end of the interpolant. Rounding is allowed for here,
        // unlike at the end.
        look(t_before, 2, y, yp);
        for (int k = 0; k < 2; ++k) {
            EXPECT_NEAR(y[k], before[k], 1e-13);
            EXPECT_NEAR(yp[k], slope_before[k], 1e-12);
        }
        // Adding 0.1 repeatedly ends at 0.9999999999999999, which is still below 1, so the last
        // look falls just before the end of the step.
        for (double share = 0.1; share < 1.0; share += 0.1) {
            const double t = t_before + share * (i.t - t_before);
            look(t, 2, y, yp);
            EXPECT_NEAR(y[0], std::cos(t), 2e-5);
            EXPECT_NEAR(yp[0], -std::sin(t), 1e-4);
        }
        EXPECT_EQ(i.state.stat_evals, evaluations);  // the stages of the step served them all
        // With slopes alone asked for, y may be null.
        d02pxc(2, i.t, Xel_Der, 2, nullptr, yp, circle, &i.state, nullptr, &i.fail);
        EXPECT_EQ(i.fail.code, XE_NOERROR);
    }
}

TEST(RungeKuttaSteps, EndMovesAndTooManyStopsAreTold)
{
    Integration i;
    // The range is so short that its end, not the error, limits the steps of this pair. Each pass
    // then moves the end on by another 0.05.
    i.set_up(Xel_RK_7_8, Xel_RK_onestep, 0.0, 0.05);
    Integer complaints = 0;
    for (int k = 2; k <= 230; ++k) {
        // A complaint is counted and the step asked for again, until the current end is reached.
        do {
            const Integer code = i.step();
            if (code == XE_RK_PDC_POINTS) ++complaints;
            else ASSERT_EQ(code, XE_NOERROR) << i.fail.message;
        } while (i.t != 0.05 * (k - 1));
        EXPECT_LT(i.error(), 1e-6);
        // A new end is given once the old one is reached. The product 0.05 * k is the very one the
        // loop compares with on the next pass, so exact comparison of times works.
        d02pwc(0.05 * k, &i.state, &i.fail);
        ASSERT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
    }
    // There are 229 stretches of 0.05 and the integrator complains about two of its calls, so it
    // must start counting afresh after a complaint.
    EXPECT_EQ(complaints, 2);
}

TEST(RungeKuttaSteps, FirstStepIsTheCallersOrFound)
{
    for (const Xel_RK_Method pair : pairs) {
        Integration given, found;
        // At this loose tolerance a step of 0.01 is accurate enough, so it must not be shortened.
        given.set_up(pair, Xel_RK_onestep, 0.0, 10.0, 1e-2, Xel_ErrorAssess_off, 0.01);
        given.step();
        // No first step is given, so the integrator has to find one. It must be longer than 0.01
        // yet short enough for an error below 0.02.
        found.set_up(pair, Xel_RK_onestep, 0.0, 1e9, 1e-2);  // the range says nothing about the problem
        found.step();
        EXPECT_GE(given.t, 0.01);
        EXPECT_GT(found.t, 0.01);
        EXPECT_LT(found.error(), 0.02);
    }
}

// After a long rest there is no trend of the error to go by when a trickle sets in.
TEST(RungeKuttaSteps, GetLongerWhileErrorsAreNegligible)
{
    for (const Xel_RK_Method pair : pairs) {
        Integration i;
        // The slope fades like exp(-t), and from t = 1000 a constant 1e-14 is added. By then the
        // steps are long and their errors far below the tolerance.
        i.f = [](Integer, double t, const double[], double yp[], Xel_Comm*) {
            yp[0] = std::exp(-t) + (t < 1000.0 ? 0.0 : 1e-14);
            yp[1] = 0.0;
        };
        i.set_up(pair, Xel_RK_onestep, 0.0, 1e6);
        double before = 0.0, last = 0.0, failed, next;
        Integer taken = 0, evaluations, cost, steps;
        // The step comes first in the condition, so that i.t is already the new time when it is
        // compared with 1e5.
        while (i.step() == XE_NOERROR && i.t < 1e5) {
            EXPECT_EQ(i.state.stat_steps, ++taken);
            // Past t = 100 each step is twice the one before, and the next one planned is twice as
            // long again. If the last step was 50, this one is 100 and stat_h_next is 200.
            if (before > 100.0) {
                EXPECT_NEAR(i.t - before, 2.0 * last, 1e-9 * last);
                EXPECT_NEAR(i.state.stat_h_next, 4.0 * last, 1e-9 * last);
            }
            // Updated after the checks, which need the length of the previous step and the time
            // before this one.
            last = i.t - before;
            before = i.t;
        }
        EXPECT_GT(i.t, 1e5) << i.fail.message;
        // The function for the statistics must agree with the fields of the record, value by value
        // and in this order.
        d02pyc(&evaluations, &cost, &failed, &steps, &next, &i.state);
        const State& s = i.state;
        EXPECT_EQ(std::tuple(evaluations, cost, failed, steps, next),
                  std::tuple(s.stat_evals, s.stat_cost, s.stat_fail_frac, s.stat_steps, s.stat_h_next));
    }
}

TEST(RungeKuttaAssessment, TellsTheTrueError)
{
    for (const Xel_RK_Method pair : pairs) {
        SCOPED_TRACE(pair);
        Integration i;
        i.set_up(pair, Xel_RK_range, 0.0, 20.0, 1e-5, Xel_ErrorAssess_on);
        double worst = 0.0;
        for (int k = 1; k <= 20; ++k) {
            ASSERT_EQ(i.go_to(k), XE_NOERROR) << i.fail.message;
            // The true error is sampled at 20 points, whereas the assessment follows the whole
            // integration. Hence a loose factor below rather than equality.
            worst = std::max(worst, i.error());
        }
        double rms[2], largest, at;
        d02pzc(2, rms, &largest, &at, &i.state, &i.fail);
        ASSERT_EQ(i.fail.code, XE_NOERROR) << i.fail.message;
        // The weights of the components are between 1 and the thresholds.
        EXPECT_GT(largest, 0.3 * worst);
        // A mean over the steps cannot exceed the largest value that enters it.
        EXPECT_LE(std::max(rms[0], rms[1]), largest);
        EXPECT_GT(at, 0.0);
        EXPECT_LE(at, 20.0);
    }
    // Errors grow like exp(t^2 / 2) here.
    Integration i;
    // The solution is cos t again, but a deviation d obeys d' = t d. By t = 6 it has grown by
    // exp(18), about 7e7, so no assessment can hold up to t = 20.
    i.f = [](Integer, double t, const double y[], double yp[], Xel_Comm*) {
        yp[0] = t * (y[0] - std::cos(t)) - std::sin(t);
        yp[1] = 0.0;
    };
    i.set_up(Xel_RK_4_5, Xel_RK_onestep, 0.0, 20.0, 1e-5, Xel_ErrorAssess_on);
    while (i.step() == XE_NOERROR) continue;
    EXPECT_EQ(i.fail.code, XE_RK_PDC_GLOBAL_ERROR_T);
    double rms[2], largest, at;
    // The assessment can still be read after the integrator gave up on it, and what it tells is
    // from before the errors got out of hand.
    d02pzc(2, rms, &largest, &at, &i.state, &i.fail);
    EXPECT_EQ(i.fail.code, XE_NOERROR);
    EXPECT_LE(largest, 0.1);
    // The error allows this one query. A second is refused, although nothing was called in
    // between.
    d02pzc(2, rms, &largest, &at, &i.state, &i.fail);
    EXPECT_EQ(i.fail.code, XE_PREV_CALL_INI);
}

// ---- Stiffness ----

TEST(RungeKuttaStiffness, IsToldWithItsCost)
{
    for (const Xel_RK_Method pair : pairs) {
        SCOPED_TRACE(pair);
        Integration i;
        // The solution is the smooth cos t, while the eigenvalue is -1e4. At a stability radius of
        // 3.9 a step is at most 3.9e-4, so the range of 10 takes over 25000 steps.
        i.f = [](Integer, double t, const double y[], double yp[], Xel_Comm*) {
            yp[0] = -1e4 * (y[0] - std::cos(t)) - std::sin(t);
            yp[1] = 0.0;
        };
        i.set_up(pair, Xel_RK_range, 0.0, 10.0, 1e-3);
        Integer code;
        // Too much work is a warning and the same call goes on from there. The bound of 100 calls
        // ends the loop if stiffness is not reported.
        for (int calls = 0; (code = i.go_to(10.0)) == XW_RK_TOO_MANY && calls < 100; ++calls) continue;
        EXPECT_EQ(code, XE_RK_STIFF);
        EXPECT_GT(i.t, 0.0);
        // Stiffness makes the integration costly, not wrong: the point reached is still accurate.
        EXPECT_NEAR(i.y[0], std::cos(i.t), 1e-2);

        // The worker says the same there.
        Integer failures = 10, severity = 0;
        char message[512];
        d02pdv(2, i.f, i.state.h_avg, &failures, 5000, i.state.work, &severity, &i.state, nullptr, message);
        EXPECT_EQ(severity, 4);
        EXPECT_EQ(failures, 0);
        // Reads the number that follows the word "roughly", whose length is 7. Both messages must
        // contain that word.
        const auto cost = [](const char* text) { return std::atof(std::strstr(text, "roughly") + 7); };
        EXPECT_NEAR(cost(message) / cost(i.fail.message), 1.0, 0.01);  // it has cost the second look by now

        // Any other outcome will do, since the one thing excluded is that the earlier code blocks
        // the record.
        EXPECT_NE(i.go_to(10.0), XE_PREV_CALL_INI);  // it may go on
    }
}

// The eigenvalues -a +- b i of h_avg times the Jacobian, for a pair with a stability radius of 3.9.
double real_part, imaginary_part;
// The parts are globals because a plain function pointer cannot capture them. The third equation
// adds the eigenvalue -0.1, which is small beside the pair in every case.
void spiral(Integer, double, const double y[], double yp[], Xel_Comm*)
{
    yp[0] = real_part * y[0] + imaginary_part * y[1];
    yp[1] = -imaginary_part * y[0] + real_part * y[1];
    yp[2] = -0.1 * y[2];
}

TEST(RungeKuttaStiffness, DependsOnTheDominantEigenvalue)
{
    // Stiff are the cases in the left half plane near the radius: -3.6 +- 1.5 i has the modulus
    // 3.9. At -3.0 there is still room, a positive real part means true growth, and -0.5 +- 3.9 i
    // is too close to the imaginary axis to decide.
    const struct {
        double re, im;
        bool unsure, stiff;
    } cases[] = {{-3.8, 0.0, false, true}, {-3.0, 0.0, false, false}, {-3.6, 1.5, false, true},
                 {3.8, 0.0, false, false}, {2.0, 3.0, false, false},  {-0.5, 3.9, true, false}};
    State state;
    ErrorRecord fail;
    const double y[] = {1.0, 0.5, 1.0}, weights[] = {1.0, 1.0, 1.0};
    // This setup fills the record with the constants of the pair. No step is taken from it.
    d02pvc(3, 0.0, y, 1e6, 1e-3, weights, Xel_RK_4_5, Xel_RK_onestep, Xel_ErrorAssess_off, 0.0, &state, &fail);
    for (const auto& c : cases) {
        real_part = c.re;
        imaginary_part = c.im;
        double slopes[3], start[] = {0.3, -0.1, 0.2}, u1[3], u2[3], u3[3], scratch[3];
        // The slopes belong to the parameters just set, so they are computed anew for each case.
        spiral(3, 0.0, y, slopes, nullptr);
        Boolean unsure, stiff;
        // With steps of length 1.0 the eigenvalues in the table are at once those of h_avg times
        // the Jacobian.
        d02pdu(3, spiral, 0.0, y, 1.0, 1.0, 1e6, 5000, weights, slopes, start, &unsure, &stiff, u1, u2, u3, scratch,
               &state, nullptr);
        EXPECT_EQ(unsure, c.unsure) << c.re << ' ' << c.im;
        EXPECT_EQ(stiff, c.stiff) << c.re << ' ' << c.im;
    }
}

// ---- Workers ----

// A step of the integrator, done again from where it began.
TEST(RungeKuttaWorkers, TakeTheStepsOfTheIntegrator)
{
    Integration i;
    // The slope depends on t, so a worker that evaluates a stage at the wrong time gives another
    // result.
    const Xel_ODE_System f = i.f = [](Integer, double t, const double y[], double yp[], Xel_Comm*) {
        yp[0] = t * y[1];
        yp[1] = -y[0];
    };
    i.set_up(Xel_RK_4_5, Xel_RK_onestep, 1.0, 10.0, 1e-6, Xel_ErrorAssess_on);
    Xel_RK_State& s = i.state;
    // Copies n numbers out of the work array, whose places count from 1. A copy is needed because
    // later calls overwrite the array.
    const auto kept = [&](Integer place, Integer n = 2) {
        return Out(std::vector(s.work + place - 1, s.work + place - 1 + n));
    };
    for (int step = 0; step < 3; ++step) ASSERT_EQ(i.step(), XE_NOERROR);
    const Xel_RK_Assessment& a = s.assessment;
    // Taken before the fourth step, which replaces them. They are where the second integration,
    // the one for the assessment, stands at the start of that step.
    const Out second = kept(a.i_zy), second_slopes = kept(a.i_zyp), sums = kept(a.i_zerr);
    ASSERT_EQ(i.step(), XE_NOERROR);

    // The fourth step began at told and had the length hold. The workers below repeat it from
    // there.
    const double told = s.progress.told, h = s.progress.hold, tol = s.problem.tol;
    const auto comm = nullptr;
    const Out two(2), y = kept(s.i_y), yp = kept(s.i_yp), weights = kept(s.i_wt);
    // Also copied before any worker runs: after a step, the slopes at its start are still in the
    // scratch area.
    const std::vector<double> y_old = kept(s.i_yold).elements, yp_old = kept(s.i_scratch).elements,
                              thres = kept(s.i_thres).elements;
    std::vector<double> stages = kept(s.i_stages, 14).elements, any(2), tenth(2), p(5);

    // Prepares the interpolant in p, which d02pxz then evaluates. Together they must equal d02pxc
    // at three tenths of the step.
    d02pxy(f, 2, 1, y.elements.data(), yp.elements.data(), y_old.data(), yp_old.data(), stages.data(), TRUE,
           tenth.data(), any.data(), p.data(), &s.problem, &s.progress, &s.pair, comm);
    EXPECT_EQ(
        left_by(d02pxz, y.elements, yp.elements, p, told + 0.3 * h, Xel_SolDer, 1, two, two, &s.progress, &s.pair),
        left_by(d02pxc, 2, told + 0.3 * h, Xel_SolDer, 1, two, two, f, &s, comm, &i.fail));

    const std::vector<Boolean> searches = {FALSE};
    // Repeating the step must reproduce its length, weights, solution and error estimates exactly,
    // since the same operations run on the same numbers.
    EXPECT_EQ(left_by(d02pdz, f, 2, told, y_old, yp_old, stages, tol, Out(std::vector{h}), two, two, two, Out(1), TRUE,
                      0.0, thres, searches, &s, comm),
              left_of(Out(std::vector{h}), weights, y, kept(s.i_errest), Out(std::vector{s.err_old})));
    // The second integration, carried on from the values kept before the step, must arrive at
    // those the record holds after it.
    EXPECT_EQ(left_by(d02pdw, f, 2, y.elements, tol, weights.elements, second, second_slopes, sums, any, any, stages,
                      Out<Integer>(1), &s, comm),
              left_of(kept(a.i_zy), kept(a.i_zyp), kept(a.i_zerr), Out<Integer>(1)));

    // A step that is given up halfway returns the early error.
    double size = h, early;
    Boolean searching = FALSE;
    std::vector<double> y_new(2);
    const std::vector<double> large = {2.0, 3.0};
    // With a tolerance of 0.0 in place of tol, the early estimate is too large and the step ends
    // there. It leaves y_new and the stages that d02pdx needs next.
    d02pdz(f, 2, told, y_old.data(), yp_old.data(), stages.data(), 0.0, &size, any.data(), y_new.data(), tenth.data(),
           &early, TRUE, 0.0, large.data(), &searching, &s, comm);
    EXPECT_EQ(left_by(d02pdx, 2, y_old, yp_old, h, y_new, stages, large, Out(1), TRUE, any, &s.pair),
              left_of(Out(std::vector{early})));
}

// The slopes change by 8 / 4 where y changes by 1 / 4, each in terms of the largest y.
TEST(RungeKuttaWorkers, ShortenAFirstStep)
{
    Integration i;
    i.set_up(Xel_RK_4_5, Xel_RK_onestep, 0.0, 100.0);
    const double radius = i.state.constants.stab_radius;
    // Relative to the largest y, the slopes change by 2 and y by 0.25, a ratio of 8. The step
    // times 8 may not exceed the radius, so 0.5 * radius becomes 0.125 * radius. The second
    // component does not change and adds nothing.
    const std::vector<double> y = {3.0, 5.0}, yp = {3.0, 1.0}, y_s = {4.0, 5.0}, yp_s = {11.0, 1.0};
    EXPECT_EQ(left_by(d02pdy, 0.0, y, yp, 0.5, y_s, yp_s, Out(std::vector{0.5 * radius}), Out(std::vector{1.0, 1.0}),
                      Out<Boolean>(1), &i.state),
              left_of(Out(std::vector{0.125 * radius}), Out(std::vector{4.0, 5.0}), Out(std::vector{TRUE})));
}

TEST(RungeKuttaWorkers, FindEigenvalues)
{
    const Out two(2), one(1);
    // The roots of x^2 + 3 x - 10 are -5 and 2, each given as a real and an imaginary part, the
    // larger in magnitude first.
    EXPECT_EQ(left_by(d02pds, 3.0, -10.0, two, two), numbers({-5, 0, 2, 0}));
    // x^2 - 2 x + 5 has the roots 1 + 2 i and 1 - 2 i, the one with the positive imaginary part
    // first.
    EXPECT_EQ(left_by(d02pds, -2.0, 5.0, two, two), numbers({1, 2, 1, -2}));
    // Successive vectors v and -3 v, with the squared norm 4 of v.
    EXPECT_EQ(left_by(d02pdr, 36.0, -12.0, 4.0, Out(std::vector{-3.001}), one, two, two, Out<Boolean>(1)),
              numbers({-3, 3, -3, 0, 0, 0, 1}));

    Xel_RK_Problem problem{};
    Xel_RK_Progress progress{};
    const double y[] = {1.0, 0.5}, v[] = {0.5, -2.0}, weights[] = {1.0, 2.0};
    double slopes[2], image[2], squared, any[2];
    circle(2, 0.0, y, slopes, nullptr);
    // A difference of slopes stands in for 0.25 times the Jacobian times v. For circle that is
    // (0.25 * -2, -0.25 * 0.5) = (-0.5, -0.125), without a truncation error because the system is
    // linear.
    d02pdt(2, v, 0.25, 0.0, y, circle, slopes, weights, 1e-3, d02pdq(v, v, weights, 2), image, &squared, any, &problem,
           &progress, nullptr);
    EXPECT_NEAR(image[0], 0.25 * v[1], 1e-10);
    EXPECT_NEAR(image[1], -0.25 * v[0], 1e-10);
    EXPECT_EQ(squared, d02pdq(image, image, weights, 2));
    // The slopes at y are passed in, so the difference costs a single evaluation.
    EXPECT_EQ(progress.n_evals, 1);
}

// ---- Calls out of order ----

struct Suite {
    Integration i;
    double buffer[2];
    // The numbers 0 to 4 stand for the functions in the order of the expected codes in the table
    // below.
    Integer call(int function)
    {
        double one[2];
        switch (function) {
            case 0:
                return i.go_to(1.0);
            case 1:
                return i.step();
            case 2:
                // An end beyond the 20 of the setups, so that the value itself gives no cause for
                // refusal.
                d02pwc(30.0, &i.state, &i.fail);
                break;
            case 3:
                d02pxc(2, 0.1, Xel_Sol, 2, buffer, nullptr, circle, &i.state, nullptr, &i.fail);
                break;
            default:
                d02pzc(2, buffer, one, one + 1, &i.state, &i.fail);
        }
        return i.fail.code;
    }
};

TEST(RungeKuttaCalls, OutOfOrderAreToldAsSuch)
{
    const auto set_up = [](Suite& s, Xel_RK_Task task, Xel_ErrorAssess assess = Xel_ErrorAssess_off) {
        s.i.set_up(Xel_RK_4_5, task, 0.0, 20.0, 1e-6, assess);
    };
    const struct {
        const char* before;
        // Some of the preparations capture set_up, which a plain function pointer could not hold.
        std::function<void(Suite&)> prepare;
        Integer range, one_step, reset, interpolant, assessment;
    } cases[] = {
        {"nothing", [](Suite&) {}, XE_NO_SETUP, XE_NO_SETUP, XE_MISSING_CALL, XE_MISSING_CALL, XE_MISSING_CALL},
        {"a setup that failed", [](Suite& s) { s.i.set_up(Xel_RK_4_5, 99, 0.0, 1.0); }, XE_PREV_CALL, XE_PREV_CALL,
         XE_PREV_CALL, XE_PREV_CALL, XE_PREV_CALL},
        {"a setup for points", [&](Suite& s) { set_up(s, Xel_RK_range); }, XE_NOERROR, XE_RK_INVALID_CALL,
         XE_RK_INVALID_CALL, XE_RK_INVALID_CALL, XE_MISSING_CALL},
        {"a setup for steps", [&](Suite& s) { set_up(s, Xel_RK_onestep); }, XE_RK_INVALID_CALL, XE_NOERROR,
         XE_MISSING_CALL, XE_MISSING_CALL, XE_MISSING_CALL},
        {"a step", [&](Suite& s) { set_up(s, Xel_RK_onestep), s.i.step(); }, XE_RK_INVALID_CALL, XE_NOERROR, XE_NOERROR,
         XE_NOERROR, XE_ERRASS_REQ},
        {"an assessed step", [&](Suite& s) { set_up(s, Xel_RK_onestep, Xel_ErrorAssess_on), s.i.step(); },
         XE_RK_INVALID_CALL, XE_NOERROR, XE_NOERROR, XE_NOERROR, XE_NOERROR},
        {"an error", [&](Suite& s) { set_up(s, Xel_RK_onestep), s.call(2); }, XE_PREV_CALL, XE_PREV_CALL, XE_PREV_CALL,
         XE_PREV_CALL, XE_PREV_CALL},
        {"the release", [&](Suite& s) { set_up(s, Xel_RK_onestep), s.i.step(), d02ppc(&s.i.state); }, XE_MEMORY_FREED,
         XE_MEMORY_FREED, XE_MEMORY_FREED, XE_MEMORY_FREED, XE_MEMORY_FREED},
    };
    for (const auto& c : cases) {
        const Integer expected[] = {c.range, c.one_step, c.reset, c.interpolant, c.assessment};
        for (int function = 0; function < 5; ++function) {
            // Each function gets a record of its own, because a refused call marks the record and
            // would change the answer to the next one.
            Suite suite;
            c.prepare(suite);
            EXPECT_EQ(suite.call(function), expected[function]) << "after " << c.before << ", function " << function;
        }
    }
    State garbage;
    Integer evaluations, cost, steps;
    double failed, next;
    // This function has no error record to report to. For a record that was not set up it must
    // answer with zero evaluations.
    d02pyc(&evaluations, &cost, &failed, &steps, &next, &garbage);
    EXPECT_EQ(evaluations, 0);
}

TEST(RungeKuttaCalls, AreKeptByNumber)
{
    Integration i;
    i.set_up(Xel_RK_4_5, Xel_RK_onestep, 0.0, 20.0);
    i.step();
    const Out<Integer> number(1), error(std::vector{1}), none(std::vector{-1});
    EXPECT_EQ(left_by(d02pdm, TRUE, "d02pdc", number, &i.state), numbers({0}));
    // -2 marks a function that has not been called since the setup, while the successful d02pdc
    // above has 0.
    EXPECT_EQ(left_by(d02pdm, TRUE, "d02pxc", number, &i.state), numbers({-2}));
    EXPECT_EQ(left_by(d02pdp, none, "d02pxc", number, &i.state), numbers({0, 0}));
    EXPECT_EQ(left_by(d02pdm, TRUE, "d02pxc", number, &i.state), numbers({-1}));
    // An error recorded for d02pwc is what the next line then reads under the name of d02pxc.
    EXPECT_EQ(left_by(d02pdp, error, "d02pwc", number, &i.state), numbers({1, 1}));
    EXPECT_EQ(left_by(d02pdm, TRUE, "d02pxc", number, &i.state), numbers({1}));  // it counts for all
}

TEST(RungeKuttaCalls, RefuseImpossibleProblems)
{
    // The first case has two faults, no equations and an unknown task, and its code shows that the
    // task is checked first. The other cases have one fault each.
    const struct {
        double from, to, tol, threshold;
        Integer neq, method, task, assess, code;
    } cases[] = {
        {0, 1, 1e-3, 1, 0, Xel_RK_2_3, 99, Xel_ErrorAssess_on, XE_BAD_PARAM},
        {0, 1, 1e-3, 1, 0, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_INT_ARG_LT},
        {0, 1, 1e-3, 1, 2, 0, Xel_RK_range, Xel_ErrorAssess_on, XE_BAD_PARAM},
        {1, 1, 1e-3, 1, 2, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_2_REAL_ARG_EQ},
        {0, 1, 0.011, 1, 2, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_REAL_RANGE_CONS},
        {0, 1, nan, 1, 2, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_REAL_RANGE_CONS},
        {0, 1, 1e-3, 1e-160, 2, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_REAL_ARRAY_INPUT},
        {1, 1 + 1e-15, 1e-3, 1, 2, Xel_RK_7_8, Xel_RK_range, Xel_ErrorAssess_on, XE_2_REAL_ARG_TOO_CLOSE},
        {0, infinity, 1e-3, 1, 2, Xel_RK_2_3, Xel_RK_range, Xel_ErrorAssess_on, XE_2_REAL_ARG_TOO_CLOSE},
    };
    for (const auto& c : cases) {
        State state;
        ErrorRecord fail;
        // The first threshold is valid, so the check has to go through the whole array to find the
        // bad one.
        const double start[] = {1.0, 0.0}, thresholds[] = {1.0, c.threshold};
        d02pvc(c.neq, c.from, start, c.to, c.tol, thresholds, c.method, c.task, c.assess, 0.0, &state, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
    }
    // An end missed by rounding and an end clearly passed have different codes, and nan counts as
    // out of range. Each error blocks the record, hence the new setups.
    Integration i;
    i.set_up(Xel_RK_7_8, Xel_RK_range, 0.0, 1.0);
    EXPECT_EQ(i.go_to(1.0 + 1e-15), XE_RK_TGOT_RANGE_TEND_CLOSE);
    i.set_up(Xel_RK_7_8, Xel_RK_range, 0.0, 1.0);
    EXPECT_EQ(i.go_to(1.1), XE_RK_TGOT_RANGE_TEND);
    i.set_up(Xel_RK_7_8, Xel_RK_range, 0.0, 1.0);
    EXPECT_EQ(i.go_to(nan), XE_RK_TGOT_RANGE_TEND);
}

TEST(RungeKuttaCalls, PassNoErrorThatIsNotANumber)
{
    // Not a number from the start, nan or infinity past 0.5, and a solution 1 / (1 - 1e5 t) that
    // leaves every bound at t = 1e-5.
    const Xel_ODE_System faulty[] = {
        [](Integer, double, const double*, double yp[], Xel_Comm*) { yp[0] = yp[1] = nan; },
        [](Integer, double t, const double*, double yp[], Xel_Comm*) { yp[0] = 1.0, yp[1] = t > 0.5 ? nan : 1.0; },
        [](Integer, double t, const double*, double yp[], Xel_Comm*) { yp[0] = 1.0, yp[1] = t > 0.5 ? infinity : 1.0; },
        [](Integer, double, const double y[], double yp[], Xel_Comm*) { yp[0] = 1e5 * y[0] * y[0], yp[1] = 1.0; },
    };
    for (const Xel_RK_Method pair : pairs)
        for (const Xel_ODE_System f : faulty) {
            Integration i;
            i.f = f;
            i.set_up(pair, Xel_RK_range, 0.0, 1.0);
            while (i.go_to(1.0) == XW_RK_TOO_MANY) continue;
            // Each bad step is tried again with a shorter one, until the step is too small for the
            // time reached. That is the error reported, and y stays at the last good point.
            EXPECT_EQ(i.fail.code, XE_RK_PDC_STEP) << i.fail.message;
            EXPECT_LT(i.t, 0.51);
            EXPECT_TRUE(std::isfinite(i.y[0]) && std::isfinite(i.y[1]));
        }
}

// Only the last evaluations, which are the interpolant's, go wrong.
TEST(RungeKuttaCalls, PassNoInterpolantThatIsNotANumber)
{
    // Static, so that the function without captures can reach them. It returns 1.0 until
    // good_calls runs out and bad from then on.
    static double bad;
    static int good_calls;
    const Xel_ODE_System f = [](Integer, double, const double*, double yp[], Xel_Comm*) {
        yp[0] = yp[1] = good_calls-- > 0 ? 1.0 : bad;
    };
    // 1e308 is itself finite, but overflows when the interpolant combines it with its
    // coefficients.
    for (const double value : {nan, 1e308}) {
        SCOPED_TRACE(value);
        bad = value;
        int needed = 0;
        // The sound run must come first: it counts the evaluations, and the second run then spoils
        // just the last of them.
        for (const bool fault : {false, true}) {
            Integration range;
            range.f = f;
            range.set_up(Xel_RK_4_5, Xel_RK_range, 0.0, 1.0);
            good_calls = fault ? needed - 1 : 1000;
            // The point lies inside a step, so its values come from the interpolant and not from
            // the step.
            EXPECT_EQ(range.go_to(0.1), fault ? XE_INTERNAL_ERROR : XE_NOERROR) << range.fail.message;
            EXPECT_TRUE(std::isfinite(range.y[0]) && std::isfinite(range.yp[0]));
            needed = range.state.stat_evals;
        }
        Integration step;
        step.f = f;
        step.set_up(Xel_RK_4_5, Xel_RK_onestep, 0.0, 1.0);
        good_calls = 1000;
        EXPECT_EQ(step.step(), XE_NOERROR);
        // The step itself was sound. Of the evaluations for the interpolant two succeed, and the
        // test relies on there being more.
        good_calls = 2;
        double y[2], yp[2];
        d02pxc(2, 0.5 * step.t, Xel_SolDer, 2, y, yp, f, &step.state, nullptr, &step.fail);
        EXPECT_EQ(step.fail.code, XE_INTERNAL_ERROR) << step.fail.message;
    }
}

// f is not a number at the very end of the range.
TEST(RungeKuttaCalls, PassNoSlopeThatIsNotANumber)
{
    for (const Xel_RK_Method pair : pairs) {
        SCOPED_TRACE(pair);
        Integration i;
        // At t = 1.0 the comparison is already false, so every slope before the end is sound and
        // the one at the end is not.
        i.f = [](Integer, double t, const double*, double yp[], Xel_Comm*) { yp[0] = yp[1] = t < 1.0 ? 1.0 : nan; };
        i.set_up(pair, Xel_RK_onestep, 0.0, 1.0);
        while (i.step() == XE_NOERROR) EXPECT_TRUE(std::isfinite(i.yp[0]));
        // The integrator must not hand out the nan at the end as a success. It shortens its steps
        // until it has to give up.
        EXPECT_EQ(i.fail.code, XE_RK_PDC_STEP) << i.fail.message;
    }
}

}  // namespace
