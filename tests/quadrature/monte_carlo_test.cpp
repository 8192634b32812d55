// Monte Carlo integration: what it spends, how it continues, and what it makes of unusable memory and integrands.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "xel/frame.h"
#include "xel/g05.h"
#include "xel/internal/d01.h"

using xel::test::ErrorRecord;

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
// Integration::run passes these as the limits of each axis, so its ndim can be 4 at most.
constexpr double zeros[4] = {}, ones[4] = {1, 1, 1, 1};

double one(Integer, const double[]) { return 1.0; }

// The bell of width 1/8 at 0.3 on each axis, divided by its integral.
double bell(Integer n, const double x[])
{
    // On one axis the integral of exp(-64 (x - 0.3)^2) from 0 to 1 is sqrt(pi) / 16 * (erf(5.6) +
    // erf(2.4)). Dividing by it on each axis makes the integral over the unit cube 1 for every n,
    // so relative and absolute errors are the same.
    double value = 1.0;
    for (Integer j = 0; j < n; ++j)
        value *= std::exp(-64 * (x[j] - 0.3) * (x[j] - 0.3)) * 16 /
                 (std::sqrt(4 * std::atan(1.0)) * (std::erf(8 * 0.7) + std::erf(8 * 0.3)));
    return value;
}

// An integration that can be continued.
struct Integration {
    // mincls goes into a run as the least number of evaluations and comes out as the number spent.
    // A further run on the same object takes that count as its minimum unless the test sets it
    // again.
    Integer ndim, mincls = 0;
    Xel_MCMethod method = Xel_ManyIterations;
    // Neither value can pass for a result: comparisons with a NaN fail, and an error estimate is
    // not negative.
    double finest = not_a_number, acc = -7.0;
    Xel_MC_Work work = nullptr;
    ErrorRecord fail;

    // The fixed seed makes each test repeatable. It also resets the generator for everyone, so a
    // test that wants another seed must set it after constructing the object.
    explicit Integration(Integer n) : ndim(n) { g05cbc(7); }
    // The destructor frees work, so a copy would free the same block a second time.
    Integration(const Integration&) = delete;
    ~Integration() { free(); }

    // The estimate, its accuracy and the work pointer are handed over by address. This is how a
    // warm or hot start finds what the run before has left.
    void run(Xel_StartKind start, Xel_PointIntegrand f, Integer maxcls, double eps)
    {
        d01gbc(ndim, f, method, start, zeros, ones, &mincls, maxcls, eps, &finest, &acc, &work, &fail);
    }
    void free()
    {
        // x04bdc wants the address of a void pointer, hence the copy. As that leaves work itself
        // unchanged, it is set to null here, and the destructor or a cold start after free()
        // doesn't meet the old block.
        void* block = work;
        x04bdc(&block);
        work = nullptr;
    }
};

}  // namespace

TEST(MonteCarlo, SpendsItsBudget)
{
    // least and most bound the evaluations reported in mincls. The smallest budget is 4 * (ndim +
    // 1), which is 20 for four axes and must be spent to the last point; an iteration on two axes
    // may leave one of 1001 unused.
    const struct {
        const char* what;
        Xel_MCMethod method;
        Integer ndim, mincls, maxcls, code, least, most;
    } cases[] = {
        {"smallest budget", Xel_ManyIterations, 4, 0, 20, XE_QUAD_MAX_INTEGRAND_EVAL, 20, 20},
        {"one iteration", Xel_OneIteration, 2, 0, 1001, XE_QUAD_MAX_INTEGRAND_EVAL, 1000, 1000},
        {"many iterations", Xel_ManyIterations, 2, 0, 100000, XE_QUAD_MAX_INTEGRAND_EVAL, 50000, 100000},
        {"many cells on one axis", Xel_ManyIterations, 1, 1500000, 2000000, XE_QUAD_MAX_INTEGRAND_EVAL, 1500000,
         2000000},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Integration r(c.ndim);
        r.method = c.method;
        r.mincls = c.mincls;
        // No bell reaches a relative accuracy of 0, so the budget is what ends each run.
        r.run(Xel_Cold, bell, c.maxcls, 0.0);
        EXPECT_EQ(r.fail.code, c.code) << r.fail.message;
        EXPECT_GE(r.mincls, c.least);
        EXPECT_LE(r.mincls, c.most);
    }
}

TEST(MonteCarlo, SmoothIntegrandsTakeFewEvaluations)
{
    const auto exponential = [](Integer, const double x[]) { return std::exp(x[0] + x[1]); };
    const double e = std::exp(1.0);
    const struct {
        const char* what;
        Xel_PointIntegrand f;
        double eps, exact;
        Integer least, most;
    } cases[] = {
        {"constant", one, 1e-9, 1.0, 0, 1000},
        {"constant, of which more is asked", one, 1e-9, 1.0, 500, 1000},
        {"exponential", exponential, 0.1, (e - 1) * (e - 1), 0, 60},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Integration r(2);
        // least is both the demand made here and the bound checked below. The second constant must
        // go on to 500 evaluations, though the first few points already agree.
        r.mincls = c.least;
        r.run(Xel_Cold, c.f, 10000, c.eps);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // eps is relative: for the exponential, with the integral 2.95, an error of 0.295 is
        // allowed.
        EXPECT_NEAR(r.finest, c.exact, c.eps * c.exact);
        EXPECT_GE(r.mincls, c.least);
        EXPECT_LE(r.mincls, c.most);
    }
}

TEST(MonteCarlo, AdaptsToTheIntegrand)
{
    Integration blind(2), adaptive(2);
    blind.method = Xel_OneIteration;
    // Both objects exist before the first run, so the generator isn't reset between the two and
    // the adaptive run goes on with the numbers after those of the blind one.
    for (Integration* r : {&blind, &adaptive}) {
        r->run(Xel_Cold, bell, 100000, 0.0);
        EXPECT_NEAR(r->finest, 1.0, 1.5 * r->acc);
    }
    // With the same budget, moving the points towards the bell must gain at least two decimal
    // digits over a single iteration.
    EXPECT_LT(adaptive.acc, blind.acc / 100);
}

// A few points inside, or none, agree with each other and prove nothing.
TEST(MonteCarlo, IsNotSureOfABodyTooSoon)
{
    const auto inside = [](Integer n, const double x[]) {
        double square = 0.0;
        for (Integer j = 0; j < n; ++j) square += x[j] * x[j];
        return square < 1.0 ? 1.0 : 0.0;
    };
    // The unit ball in four dimensions has the volume pi^2 / 2 = 4.93. The cube from -1 to 1 holds
    // all of it, the one from 0 to 1 a sixteenth, 0.308.
    const double low[] = {-1, -1, -1, -1}, ball = std::pow(std::acos(-1.0), 2) / 2;
    const struct {
        const double* a;
        double volume;
    } cases[] = {{low, ball}, {zeros, ball / 16}};
    for (const auto& c : cases) {
        int beyond = 0;
        for (Integer seed = 1; seed <= 100; ++seed) {
            // The seeds are spread out, 7920 for the first and 31678 for the second, and all
            // differ.
            g05cbc(seed * seed * 7919 + seed);
            Integer mincls = 0;
            double finest, acc;
            Xel_MC_Work work = nullptr;
            ErrorRecord fail;
            d01gbc(4, inside, Xel_ManyIterations, Xel_Cold, c.a, ones, &mincls, 200000, 0.05, &finest, &acc, &work,
                   &fail);
            // The block is freed before the assertion, which would leave the test at once and lose
            // it.
            void* block = work;
            x04bdc(&block);
            ASSERT_EQ(fail.code, XE_NOERROR);
            const double error = std::abs(finest / c.volume - 1);
            // This is six standard errors, so not one seed may exceed it. Two standard errors are
            // exceeded by chance about 5 times in 100, and the count below allows for 10.
            EXPECT_LT(error, 0.15) << seed;
            beyond += error > 0.05;
        }
        EXPECT_LE(beyond, 10);  // 0.05 is twice the standard error
    }
}

// A few points with the same value don't make a constant, whatever the unit of the values.
TEST(MonteCarlo, EdgesAreFoundInAnyUnit)
{
    // The integrands are passed as plain function pointers, so their lambdas can't capture
    // anything. A static variable is visible to them without a capture.
    static double unit;
    const auto disc = [](Integer, const double x[]) { return std::hypot(x[0] - 0.5, x[1] - 0.5) < 0.5 ? unit : 0.0; };
    const auto corner = [](Integer, const double x[]) { return x[0] > 0.8 && x[1] > 0.8 ? 100.0 * unit : unit; };
    const struct {
        const char* what;
        Xel_PointIntegrand f;
        // Given for unit = 1: the disc has the area pi / 4, and the corner function gives 0.96 * 1
        // + 0.04 * 100 = 4.96.
        double integral;
    } cases[] = {
        {"disc", disc, std::atan(1.0)},
        {"corner", corner, 4.96},
    };
    for (const auto& c : cases) {
        // A threshold that is absolute instead of relative would show at 1e-20, where all values
        // look like zero, or at 1e10.
        for (const double now : {1.0, 1e-20, 1e10}) {
            SCOPED_TRACE(testing::Message() << c.what << " of height " << now);
            unit = now;
            int wrong = 0;
            for (Integer seed = 1; seed <= 50; ++seed) {
                Integration r(2);
                g05cbc(seed);
                r.run(Xel_Cold, c.f, 200000, 0.01);
                ASSERT_EQ(r.fail.code, XE_NOERROR);
                // The negated comparison counts a NaN as wrong too, which a plain > 0.03 would let
                // pass. The bound is three times the accuracy asked for.
                wrong += !(std::abs(r.finest / unit / c.integral - 1) < 0.03);
            }
            EXPECT_EQ(wrong, 0);
        }
    }
}

// Each run adds to what is known, also where a peak so narrow is seen by few cells.
TEST(MonteCarlo, HotStartsKeepTheEstimate)
{
    // The integral of exp(-u^2 - v^2) over the plane is pi / 400 in terms of x, so the factor
    // makes it 1. The nearest edge is at u = -6, beyond which nothing noticeable is lost.
    const auto peak = [](Integer, const double x[]) {
        const double u = 20 * (x[0] - 0.3), v = 20 * (x[1] - 0.3);
        return std::exp(-u * u - v * v) * 400 / std::acos(-1.0);
    };
    double cold = 0.0, hot = 0.0, told_otherwise = 0.0;
    constexpr int runs = 100;
    for (Integer seed = 1; seed <= runs; ++seed) {
        Integration r(2);
        g05cbc(7919 * seed);
        r.run(Xel_Cold, peak, 2000, 0.0);
        cold += std::pow(r.finest - 1, 2);
        for (int i = 0; i < 3; ++i) r.run(Xel_Hot, peak, 2000, 0.0);
        hot += std::pow(r.finest - 1, 2);
        const double before = r.finest;
        // finest is an input of a hot start. If the run combines the false 3 with its own sample,
        // the result moves up from about 1 by a part of the difference 2; if finest were ignored,
        // the mean shift would be near 0.
        r.finest = 3.0;
        r.run(Xel_Hot, peak, 2000, 0.0);
        told_otherwise += r.finest - before;
    }
    EXPECT_LT(std::sqrt(cold / runs), 0.1);
    // Four runs instead of one would halve the error by the number of points alone. Less than half
    // is asked, so the refined division has to help as well.
    EXPECT_LT(std::sqrt(hot / runs), 0.5 * std::sqrt(cold / runs));
    EXPECT_GT(told_otherwise / runs, 0.5);
}

TEST(MonteCarlo, Continues)
{
    Integration r(2);
    r.run(Xel_Cold, bell, 20000, 0.0);
    const double first_acc = r.acc;
    for (int i = 0; i < 8; ++i) r.run(Xel_Hot, bell, 20000, 0.0);
    EXPECT_LT(r.acc, first_acc / 2);
    EXPECT_NEAR(r.finest, 1.0, 1.5 * r.acc);

    // A warm start knows the division, but not the estimate: its first sweep is already a good one.
    r.finest = not_a_number;
    // Twice the bell has the same shape, so the division found above still fits, while the old
    // estimate would be wrong by a factor of 2.
    r.run(
        Xel_Warm, [](Integer n, const double x[]) { return 2 * bell(n, x); }, 20000, 0.01);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    // acc is relative, and the last factor 2 is the integral that turns it into an absolute error.
    EXPECT_NEAR(r.finest, 2.0, 1.5 * r.acc * 2);
    EXPECT_LT(r.mincls, 20000);
}

// Where there is nothing to continue, or nothing that could be, a new division is made.
TEST(MonteCarlo, BeginsAnewWithoutUsableMemory)
{
    // work is null for all three starts, so warm and hot ones have to behave as cold ones. A
    // negative mincls is accepted and asks for nothing.
    for (const Xel_StartKind start : {Xel_Cold, Xel_Warm, Xel_Hot}) {
        Integration r(2);
        r.mincls = -5;
        r.run(start, bell, 20000, 0.01);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.finest, 1.0, 1.5 * r.acc);
    }
    Integration other(3);
    other.run(Xel_Cold, bell, 20000, 0.0);
    // The block now comes from three axes but is offered for two, which is refused with an error.
    other.ndim = 2;
    other.run(Xel_Hot, bell, 20000, 0.01);
    EXPECT_EQ(other.fail.code, XE_BAD_PARAM) << other.fail.message;
    // Zero, a fraction, a number far too large, a negative one and a NaN: none of them may be used
    // as a count, and the hot start must still succeed.
    for (const double count : {0.0, 2.5, 1e9, -3.0, not_a_number}) {
        SCOPED_TRACE(count);
        Integration r(2);
        r.run(Xel_Cold, bell, 20000, 0.0);
        r.work[1] = count;
        r.run(Xel_Hot, bell, 20000, 0.01);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.finest, 1.0, 1.5 * r.acc);
    }
}

TEST(MonteCarlo, NonFiniteIntegrandsAreNeverASuccess)
{
    Integration r(2);
    // Met only by the pairs that probe an undivided axis, or by all.
    for (const Xel_PointIntegrand f : {+[](Integer, const double x[]) { return x[0] == 0.5 ? not_a_number : 1.0; },
                                       +[](Integer, const double x[]) { return x[1] < 0.5 ? 1 / not_a_number : 1.0; },
                                       +[](Integer, const double x[]) { return x[1] < 0.5 ? 1 / 0.0 : 1.0; }}) {
        // The object is shared by all integrands, so the block and the count of the previous one
        // have to go before a cold start. The last block is kept on purpose for the hot start
        // after the loop.
        r.free();
        r.mincls = 0;
        r.run(Xel_Cold, f, 1000, 0.5);
        EXPECT_EQ(r.fail.code, XE_QUAD_MAX_INTEGRAND_EVAL);
        // Even the lax accuracy of 0.5 isn't claimed; an acc of 1 says that nothing is known about
        // the result.
        EXPECT_EQ(r.acc, 1.0);
    }
    // The memory stays of use, also with another budget.
    r.run(Xel_Hot, bell, 20000, 0.01);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_NEAR(r.finest, 1.0, 1.5 * r.acc);

    r.free();
    r.mincls = 0;
    // The integrand's exception must come through d01gbc unchanged. work was null before the call
    // and has to be null after it, so the caller gets no block from a run that didn't finish.
    EXPECT_THROW(r.run(
                     Xel_Cold, [](Integer, const double x[]) -> double { throw *x; }, 1000, 0.5),
                 double);
    EXPECT_EQ(r.work, nullptr);
}

TEST(MonteCarlo, VariancesThatUnderflowAreNotNone)
{
    Integration r(2);
    r.run(
        Xel_Cold, [](Integer, const double x[]) { return 1e-200 * std::exp(x[0] + x[1]); }, 1000, 0.01);
    // The values are near 1e-200 and their squares near 1e-400, which is 0 in a double. A variance
    // of 0 computed from them must not pass for a perfect agreement.
    EXPECT_EQ(r.fail.code, XE_QUAD_MAX_INTEGRAND_EVAL);
    EXPECT_EQ(r.acc, 1.0);
}

// The twin with the caller's record, and the worker on the caller's arrays, draw the same points.
TEST(MonteCarlo, OtherFormsAgree)
{
    Integration expected(2);
    expected.run(Xel_Cold, bell, 5000, 0.0);

    double scale = 2.0, finest, acc;
    Integer mincls = 0;
    Xel_Comm comm{};
    comm.real_data = &scale;
    Xel_MC_Work work = nullptr;
    ErrorRecord fail;
    const auto scaled = [](Integer n, const double x[], Xel_Comm* c) { return *c->real_data * bell(n, x); };
    // The same seed as in the constructor of Integration, set again because the first run has used
    // up numbers. Without it the points would differ and the results agree only roughly.
    g05cbc(7);
    d01xbc(2, scaled, Xel_ManyIterations, Xel_Cold, zeros, ones, &mincls, 5000, 0.0, &finest, &acc, &work, &comm,
           &fail);
    EXPECT_EQ(mincls, expected.mincls);
    EXPECT_NEAR(finest, 2 * expected.finest, expected.acc);
    void* block = work;
    x04bdc(&block);

    // For the budget of 5000 this makes 216 entries. Raising the budget here means computing 36
    // anew.
    constexpr Integer table_size = 2 * 3 * 36;  // 36 is the root of 5000 / 4, rounded up
    double blocks[7][2], table[table_size];
    Integer status;
    mincls = 0;
    g05cbc(7);
    d01gbz(2, zeros, ones, &mincls, 5000, bell, 0.0, &acc, blocks[0], blocks[1], blocks[2], blocks[3], blocks[4],
           blocks[5], blocks[6], table_size, table, &finest, &status);
    // The accuracy 0 can't be met, so the worker too ends with its budget spent, which it tells by
    // a status instead of an error record.
    EXPECT_EQ(status, 2);
    EXPECT_EQ(mincls, expected.mincls);
    EXPECT_EQ(finest, expected.finest);
    EXPECT_EQ(acc, expected.acc);
}

TEST(MonteCarlo, RefusesArguments)
{
    // The fourth case breaks two rules, as 99 is not below 11 and 11 is less than 4 * (2 + 1) =
    // 12. The expected code shows that the smallest budget is tested first.
    const struct {
        Integer ndim, mincls, maxcls;
        double eps;
        Xel_MCMethod method;
        Xel_StartKind start;
        Integer code;
        const char* says;
    } cases[] = {
        {0, 0, 99, 1, Xel_OneIteration, Xel_Cold, XE_INT_ARG_LT, "ndim = 0."},
        {2, 0, 99, -1, Xel_OneIteration, Xel_Cold, XE_REAL_ARG_LT, "eps = -1."},
        {2, 99, 99, 1, Xel_OneIteration, Xel_Cold, XE_2_INT_ARG_GE, "mincls = 99 while maxcls = 99."},
        {2, 99, 11, 1, Xel_OneIteration, Xel_Warm, XE_2_INT_ARG_LT, "maxcls >= 4*(ndim+1)."},
        {2, 0, 99, 1, 46, Xel_Cold, XE_BAD_PARAM, "method"},
        {2, 0, 99, 1, Xel_OneIteration, 65, XE_BAD_PARAM, "cont"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        Integration r(c.ndim);
        r.mincls = c.mincls;
        r.method = c.method;
        r.run(c.start, one, c.maxcls, c.eps);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        // A refusal leaves the caller's count alone and allocates nothing, but it does set acc,
        // which was -7 before.
        EXPECT_EQ(r.mincls, c.mincls);
        EXPECT_EQ(r.acc, 1.0);
        EXPECT_EQ(r.work, nullptr);
    }
}
