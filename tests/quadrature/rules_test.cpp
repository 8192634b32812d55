// The rules for one subinterval.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "frame/machine.hpp"
#include "quadrature/answer.hpp"
#include "xel/internal/d01.h"

namespace {

// Checks the quadrature building blocks against answers known in closed form, then the drivers
// built on them against the public functions. The first tests call a rule directly on one interval
// and compare its result, error and evaluation count with values worked out here. The last test
// runs the drivers on shared local arrays and hands their output to a comparing lambda, so a
// driver call has to come directly before its comparison.
constexpr double eps = 2.2e-16;

// The exponent travels in comm->flag, so one plain function serves every degree the loop tries.
double power(double x, Xel_Comm* comm) { return std::pow(x, comm->flag); }

double exponential(double x) { return std::exp(x); }

}  // namespace

TEST(KronrodRules, IntegratePolynomialsExactly)
{
    // A Kronrod rule that extends n Gauss points is exact to degree 3n + 1, and the Gauss rule
    // inside it to 2n - 1. With n = 10 that gives 21 points, 31 and 19; with n = 30 it gives 61
    // points, 91 and 59.
    const struct {
        decltype(&d01sjz) rule;
        Integer points, degree, gauss_degree;
    } cases[] = {{d01sjz, 21, 31, 19}, {d01skz, 61, 91, 59}};
    for (const auto& c : cases) {
        for (Integer k = 0; k <= c.degree; ++k) {
            SCOPED_TRACE(testing::Message() << c.points << " points, degree " << k);
            Xel_Comm comm{};
            comm.flag = k;
            double result, error, magnitude, deviation;
            // Starting from 100 instead of 0 shows that the rule adds to the count and does not
            // overwrite it.
            Integer evaluations = 100;
            // The limits run from 2 down to 0, so the result is negative while the integral of the
            // absolute value stays positive. For k = 2 these are -8/3 and 8/3.
            c.rule(power, 2, 0, &result, &error, &magnitude, &deviation, &evaluations, &comm);
            const double exact = std::exp2(k + 1) / (k + 1);
            EXPECT_NEAR(result, -exact, 20 * eps * exact);
            EXPECT_NEAR(magnitude, exact, 20 * eps * exact);
            // Nothing but rounding errors, for the Gauss rule too.
            if (k <= c.gauss_degree) {
                // While both rules are exact their difference is mere rounding, and the error is
                // then exactly this multiple of the magnitude. Above gauss_degree the two rules
                // differ, so no fixed value can be expected.
                EXPECT_EQ(error, 50 * xel::precision * magnitude);
            }
            EXPECT_EQ(evaluations, 100 + c.points);
        }
    }
}

TEST(KronrodRules, VisitTheGaussNodesFirst)
{
    std::vector<double> points;
    Xel_Comm comm{};
    comm.user_data = &points;
    // A lambda without captures converts to the function pointer the rule takes, which is why the
    // vector is reached through user_data.
    const auto record = [](double x, Xel_Comm* c) {
        static_cast<std::vector<double>*>(c->user_data)->push_back(x);
        return 0.0;
    };
    double result, error, magnitude, deviation;
    Integer evaluations = 0;
    d01sjz(record, -1, 1, &result, &error, &magnitude, &deviation, &evaluations, &comm);

    ASSERT_EQ(points.size(), 21u);
    EXPECT_EQ(points[0], 0.0);
    // After the centre the points come in mirrored pairs, left one first: 1 with 2, 3 with 4, up
    // to 19 with 20. Indices 1 to 10 hold the Gauss nodes from the outermost inwards, and the
    // added Kronrod nodes start at 11.
    for (int i = 1; i < 21; i += 2) EXPECT_EQ(points[i], -points[i + 1]);
    EXPECT_EQ(points[1], -0.97390652851717172);
    EXPECT_EQ(points[9], -0.14887433898163121);
    EXPECT_EQ(points[11], -0.99565716302580808);
}

TEST(ChebyshevSeries, TakesTheValues)
{
    const auto f = [](double t) { return std::exp(t) / (1.5 + t); };
    const double pi = std::acos(-1.0);
    double value[25], low[13], high[25];
    // The values at both ends, j = 0 and j = 24, go in halved, as the cosine sums behind the
    // coefficients need them.
    for (int j = 0; j <= 24; ++j) value[j] = f(std::cos(j * pi / 24)) * (j % 24 == 0 ? 0.5 : 1.0);
    d01anx(nullptr, value, low, high);
    for (int j = 0; j <= 24; ++j) {
        double sum = 0, low_sum = 0;
        // cos(k j pi / 24) is the Chebyshev polynomial of degree k at the point cos(j pi / 24), so
        // the sum evaluates the series there.
        for (int k = 0; k <= 24; ++k) sum += high[k] * std::cos(k * j * pi / 24);
        for (int k = 0; k <= 12; ++k) low_sum += low[k] * std::cos(k * j * pi / 24);
        const double exact = f(std::cos(j * pi / 24));
        EXPECT_NEAR(sum, exact, 1e-14);
        // The short series has 13 coefficients and matches f at 13 points, those with even j;
        // between them it is merely close.
        if (j % 2 == 0) {
            EXPECT_NEAR(low_sum, exact, 1e-14);
        }
    }
}

// exp(x) cos(omega x) and exp(x) sin(omega x), on both sides of every seam between the methods.
TEST(TrigonometricRule, MatchesClosedForms)
{
    // Half the length is 0.5, so omega = 4 and omega = 48 make the product of omega and
    // half-length 2 and 24, and the values ending in 000001 lie just past them.
    const double a = -0.25, b = 0.75;
    for (double omega : {0.0, 1.0, 4.0, 4.000001, 9.0, 30.0, 48.0, 48.000001, 100.0, 1e4}) {
        for (Integer trig : {1, 2}) {
            SCOPED_TRACE(testing::Message() << omega << ", " << trig);
            const auto primitive = [=](double x) {
                const double c = std::cos(omega * x), s = std::sin(omega * x);
                return std::exp(x) * (trig == 1 ? c + omega * s : s - omega * c) / (1 + omega * omega);
            };
            double result, error, magnitude, deviation, moments[2 * 25];
            Integer points, rows = 0, evaluations = 0;
            d01anw(exponential, a, b, omega, trig, 0, 2, 0, &result, &error, &points, &magnitude, &deviation, &rows,
                   moments, &evaluations);
            EXPECT_NEAR(result, primitive(b) - primitive(a), 2e-15);
            EXPECT_LT(error, 1e-12);
            // Up to omega = 4 a plain 15-point rule is applied to the whole product and no row of
            // moments is made. Beyond that the 25-point rule computes one row.
            EXPECT_EQ(points, omega <= 4 ? 15 : 25);
            EXPECT_EQ(rows, omega <= 4 ? 0 : 1);
        }
    }
}

// The drivers as functions of their own do what the public functions do.
TEST(Drivers, AgreeWithThePublicFunctions)
{
    constexpr Integer limit = 50;
    const auto f = [](double x) { return std::sqrt(x) * std::cos(x); };
    const auto decay = [](double x) { return std::exp(-x); };
    const double point = 0.5;
    double begin[limit], end[limit], error[limit], integral[limit], moments[21 * 25], ends[3], result, abserr;
    Integer order[limit], level[limit], raised[3], neval, status, subintervals, rows, evaluations = 0;
    char message[512];
    // Reads status, result and abserr from the driver call just before it. The count comes by
    // reference because the drivers leave it in different places: order[0], level[0] or
    // subintervals.
    const auto expect = [&](const Integer& count, auto integrate, auto... arguments) {
        xel::test::Answer<> expected;
        expected.from(integrate, arguments..., 0, 1e-9, limit);
        EXPECT_EQ(expected.fail.code, XE_NOERROR);
        EXPECT_EQ(status, 0);
        EXPECT_EQ(result, expected.result);
        EXPECT_EQ(abserr, expected.abserr);
        EXPECT_EQ(count, expected.qp.num_subint);
        // Setting the counter back to 0 matters because the drivers add to it, and the next one
        // would otherwise start from this total.
        EXPECT_EQ(std::exchange(evaluations, 0), expected.qp.fun_count);
    };

    d01ajv(f, 0, 1, 0, 1e-9, begin, end, error, integral, limit, order, &result, &abserr, &neval, &status, &evaluations,
           message);
    expect(order[0], d01ajc, f, 0, 1);
    d01akv(f, 0, 1, 6, 0, 1e-9, begin, end, error, integral, limit, order, &result, &abserr, &neval, &subintervals,
           &status, &evaluations, message);
    expect(subintervals, d01akc, f, 0, 1);
    // The driver counts the two ends along with the break points, hence 3 here against 1 in the
    // public call, and room for 3 in ends.
    d01alv(f, 1, 0, 3, &point, ends, 0, 1e-9, begin, end, error, integral, limit, order, level, raised, &result,
           &abserr, &neval, &status, &evaluations, message);
    expect(level[0], d01alc, f, 1, 0, 1, &point);
    d01amv(decay, 1, -1, 0, 1e-9, begin, end, error, integral, limit, order, &result, &abserr, &neval, &status,
           &evaluations, message);
    EXPECT_NE(status, 0);  // it grows that way
    // No comparison follows the failed call, so the counter has to be cleared by hand.
    evaluations = 0;
    d01amv(decay, 1, 1, 0, 1e-9, begin, end, error, integral, limit, order, &result, &abserr, &neval, &status,
           &evaluations, message);
    expect(order[0], d01amc, decay, Xel_UpperSemiInfinite, 1);
    d01anv(f, 0, 1, 0, 1e-9, begin, end, error, integral, moments, 21, limit, order, level, &result, &abserr, 20, 2, 1,
           &rows, &neval, &status, &evaluations, message);
    expect(level[0], d01anc, f, 0, 1, 20, Xel_Sine);
    d01apv(f, 0, 1, 0.5, 0, 0, 1e-9, begin, end, error, integral, limit, order, 3, &result, &abserr, &neval, &status,
           &evaluations, message);
    expect(order[0], d01apc, f, 0, 1, 0.5, 0, Xel_Alg_logb);
    d01aqv(f, 0, 1, 0.3, 0, 1e-9, begin, end, error, integral, limit, order, &result, &abserr, &neval, &subintervals,
           &status, &evaluations, message);
    expect(subintervals, d01aqc, f, 0, 1, 0.3);
}
