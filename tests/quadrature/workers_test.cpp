// The workers that only translate arguments, beside functions that do the same.
#include <gtest/gtest.h>

#include <cmath>

#include "quadrature/answer.hpp"
#include "support/twins.hpp"
#include "xel/g05.h"
#include "xel/internal/d01.h"

using namespace xel::test;

namespace {

// Compares pairs of workers that should leave identical results, such as one taking a plain
// integrand and one taking an integrand with a caller's record. Both sides of a comparison get the
// same inputs from the fixture, and what they leave is compared as a whole. Some workers are
// instead held against the subintervals an integrator stored, or against the public function for
// the same rule. The integrand has a kink at 0.37, inside the fixture's interval from -0.8 to 1.1.
double edge(double x) { return 100.0 * std::exp(-x * x) * std::cos(3.0 * x) * std::sqrt(std::fabs(x - 0.37)); }
// Multiplying by a flag of 1 changes no bit of the value, while a zeroed record in place of the
// caller's would turn the integrand to 0.
double edge(double x, Xel_Comm* comm) { return comm->flag * edge(x); }

// Reads x[0] and x[1] whatever the dimension passed, so it must be called with at least two.
double bell(Integer, const double x[]) { return std::exp(-x[0] * x[0] - 4.0 * x[1]); }
double bell(Integer n, const double x[], Xel_Comm* comm) { return comm->flag * bell(n, x); }

class QuadratureWorkers : public testing::Test {
protected:
    // The member initializer zeroes the record, so the flag has to be set here before the
    // integrands with a record give the same values as the plain ones.
    QuadratureWorkers() { comm.flag = 1; }

    // The declared pointer type selects the overload of edge, here and in the next line.
    const Xel_Integrand f = edge;
    const Xel_IntegrandWithComm f_comm = edge;
    Xel_Comm comm{};
    const double a = -0.8, b = 1.1, alfa = 0.5, beta = -0.25, c = 0.6, omega = 17.0;
    const Out<> x{1};
    const Out<Integer> k{std::vector{5}};                    // fun_count is added to
    const std::vector<double> any = std::vector<double>(1);  // results that the twin doesn't have
    const std::vector<Integer> any_k = std::vector<Integer>(1);
};

// The integral and the error of subinterval i, as an integrator leaves them.
Left kept(const Answer<>& answer, int i)
{
    return left_of(Out(std::vector{answer.qp.sub_int_result[i], answer.qp.sub_int_error[i]}));
}

}  // namespace

TEST_F(QuadratureWorkers, ApplyTheRulesOfTheIntegrators)
{
    std::vector<double> ma(25), mb(25), la(25), lb(25);
    // The moments depend on alfa and beta alone, so one set serves both subintervals below. The 4
    // goes with Xel_Alg_loga_logb in the integrator call.
    d01apw(alfa, beta, ma.data(), mb.data(), la.data(), lb.data(), 4);
    Answer<> algebraic, infinite, principal;
    // Tolerances of 0 with room for 2 subintervals make the integrators stop after one bisection,
    // which leaves exactly the two pieces the loop looks at.
    algebraic.from(d01apc, f, a, b, alfa, beta, Xel_Alg_loga_logb, 0, 0, 2);
    infinite.from(d01amc, f, Xel_LowerSemiInfinite, b, 0, 0, 2);
    principal.from(d01aqc, f, a, b, c, 0, 0, 2);
    for (const int i : {0, 1}) {
        const auto begin = [i](const Answer<>& of) { return of.qp.sub_int_beg_pts[i]; };
        const auto end = [i](const Answer<>& of) { return of.qp.sub_int_end_pts[i]; };
        // Applying the rule again to the stored ends of a piece must give the integral and error
        // that the integrator kept for it.
        EXPECT_EQ(left_by(d01apx, f, a, b, begin(algebraic), end(algebraic), alfa, beta, ma, mb, la, lb, x, x, any, 4,
                          any_k, any_k),
                  kept(algebraic, i));
        EXPECT_EQ(left_by(d01amz, f, b, -1, begin(infinite), end(infinite), x, x, any, any, any_k), kept(infinite, i));
        EXPECT_EQ(left_by(d01aqy, f, begin(principal), end(principal), c, x, x, any_k, any_k, any_k),
                  kept(principal, i));
    }

    // Where a weight is smooth, its rule is the one for any weight.
    EXPECT_EQ(left_by(d01apz, f, d01apy, a, b, alfa, beta, 2, -0.3, 0.9, x, x, any, x, k),
              left_by(d01apx, f, a, b, -0.3, 0.9, alfa, beta, ma, mb, la, lb, x, x, x, 2, any_k, k));
    // Half the length is 0.95, so omega times it is 1.5 * 0.95 = 1.425, an oscillation slow enough
    // for the plain rule.
    EXPECT_EQ(left_by(d01apz, f, d01any, 1.5, 0, 0, 0, 2, a, b, x, x, x, x, k),
              left_by(d01anw, f, a, b, 1.5, 2, 0, 1, 0, x, x, any_k, x, x, any_k, any, k));
}

TEST_F(QuadratureWorkers, ApplyRulesWithTheCallersRecord)
{
    // Four different constants, so that a worker passing these arrays on in the wrong order would
    // give another result. They need not be true moments, since both sides get the same ones.
    const std::vector<double> ma(25, 2.0), mb(25, 3.0), la(25, 5.0), lb(25, 7.0);
    const Out moments(50);
    EXPECT_EQ(left_by(d01ajz, f, a, b, x, x, x, x, k), left_by(d01sjz, f_comm, a, b, x, x, x, x, k, &comm));
    EXPECT_EQ(left_by(d01akz, f, a, b, x, x, x, x, k), left_by(d01skz, f_comm, a, b, x, x, x, x, k, &comm));
    EXPECT_EQ(left_by(d01spz, f_comm, d01apy, a, b, alfa, beta, 2, -0.3, 0.9, x, x, x, x, k, &comm),
              left_by(d01apz, f, d01apy, a, b, alfa, beta, 2, -0.3, 0.9, x, x, x, x, k));
    EXPECT_EQ(left_by(d01smz, f_comm, b, -1, 0.2, 0.9, x, x, x, x, k, &comm),
              left_by(d01amz, f, b, -1, 0.2, 0.9, x, x, x, x, k));
    EXPECT_EQ(left_by(d01snw, f_comm, a, b, omega, 2, 1, 2, 0, x, x, k, x, x, any_k, moments, k, &comm),
              left_by(d01anw, f, a, b, omega, 2, 1, 2, 0, x, x, k, x, x, any_k, moments, k));
    // This piece starts at a itself, where the weight is singular, so the moments enter the
    // result.
    EXPECT_EQ(left_by(d01spx, f_comm, a, b, a, 0.9, alfa, beta, ma, mb, la, lb, x, x, x, 4, k, k, &comm),
              left_by(d01apx, f, a, b, a, 0.9, alfa, beta, ma, mb, la, lb, x, x, x, 4, k, k));
    EXPECT_EQ(left_by(d01sqy, f_comm, a, b, c, x, x, k, k, k, &comm), left_by(d01aqy, f, a, b, c, x, x, k, k, k));
}

TEST_F(QuadratureWorkers, DriveIntegrations)
{
    const Integer limit = 30, rows = 5;
    const double absolute = 1e-7, relative = 1e-5;
    // One row of 25 moments for each of the 5 rows the oscillatory drivers are told they may fill.
    const Out s(limit), moments(rows * 25);
    const Out<Integer> n(limit);
    // The break points are given out of order on purpose of coverage: they need not be sorted by
    // the caller. The drivers get 4 as their count, these two and the two ends.
    const std::vector<double> points = {0.7, 0.2};
    const std::vector<char> text(512);

    EXPECT_EQ(left_by(d01sjv, f_comm, a, b, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, text, &comm),
              left_by(d01ajv, f, a, b, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, text));
    EXPECT_EQ(left_by(d01skv, f_comm, a, b, 3, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, k, text, &comm),
              left_by(d01akv, f, a, b, 3, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, k, text));
    EXPECT_EQ(left_by(d01slv, f_comm, a, b, 4, points, Out(4), absolute, relative, s, s, s, s, limit, n, n, n, x, x, k,
                      k, k, text, &comm),
              left_by(d01alv, f, a, b, 4, points, Out(4), absolute, relative, s, s, s, s, limit, n, n, n, x, x, k, k, k,
                      text));
    EXPECT_EQ(left_by(d01smv, f_comm, a, -1, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, text, &comm),
              left_by(d01amv, f, a, -1, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, text));
    EXPECT_EQ(left_by(d01snv, f_comm, a, b, absolute, relative, s, s, s, s, moments, rows, limit, n, n, x, x, omega, 2,
                      1, k, k, k, k, text, &comm),
              left_by(d01anv, f, a, b, absolute, relative, s, s, s, s, moments, rows, limit, n, n, x, x, omega, 2, 1, k,
                      k, k, k, text));
    EXPECT_EQ(left_by(d01spv, f_comm, a, b, alfa, beta, absolute, relative, s, s, s, s, limit, n, 2, x, x, k, k, k,
                      text, &comm),
              left_by(d01apv, f, a, b, alfa, beta, absolute, relative, s, s, s, s, limit, n, 2, x, x, k, k, k, text));
    EXPECT_EQ(left_by(d01sqv, f_comm, a, b, c, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, k, text, &comm),
              left_by(d01aqv, f, a, b, c, absolute, relative, s, s, s, s, limit, n, x, x, k, k, k, k, text));

    const Integer intervals = 20;
    const Out t(intervals);
    const Out<Integer> m(intervals);
    // Over an infinite range the driver takes an absolute tolerance but no relative one, and t and
    // m have one entry for each of up to 20 intervals.
    EXPECT_EQ(left_by(d01ssv, f_comm, a, absolute, s, s, s, s, moments, rows, t, t, m, intervals, limit, n, n, x, x,
                      omega, 2, k, k, k, k, text, ErrorRecord(), &comm),
              left_by(d01asv, f, a, absolute, s, s, s, s, moments, rows, t, t, m, intervals, limit, n, n, x, x, omega,
                      2, k, k, k, k, text, ErrorRecord()));
}

TEST_F(QuadratureWorkers, MakeGaussRules)
{
    const Out rule(6);
    // Each worker stands for one family of d01bbc, so the family argument appears on the right
    // side alone.
    EXPECT_EQ(left_by(d01baz, a, b, 0, 6, rule, rule, k),
              left_by(d01bbc, Xel_Legendre, a, b, 0, 6, rule, rule, ErrorRecord()));
    EXPECT_EQ(left_by(d01bay, a, b, 0, 6, rule, rule, k),
              left_by(d01bbc, Xel_Rational, a, b, 0, 6, rule, rule, ErrorRecord()));
    EXPECT_EQ(left_by(d01baw, a, b, 1, 6, rule, rule, k),
              left_by(d01bbc, Xel_Hermite, a, b, 1, 6, rule, rule, ErrorRecord()));
}

TEST_F(QuadratureWorkers, SampleAtTheSamePoints)
{
    // Wraps a worker so that the generator is seeded anew just before it runs. Without that the
    // second of two calls would go on where the first stopped, and sample other points.
    const auto seeded = [](auto worker) {
        return [=](auto... arguments) {
            g05cbc(7);
            worker(arguments...);
        };
    };
    const Xel_PointIntegrand g = bell;
    const Xel_PointIntegrandWithComm g_comm = bell;
    // Room for 72 table entries, the same number that both calls are told.
    const Integer room = 2 * 3 * 12;
    const std::vector<double> from = {-1.0, 0.5}, to = {2.0, 0.75};
    const Out two(2), table(room);
    // The box is two-dimensional, from -1 to 2 and from 0.5 to 0.75, as bell needs two
    // coordinates.
    EXPECT_EQ(
        left_by(seeded(d01xbz), 2, from, to, k, 500, g_comm, 0.01, x, two, two, two, two, two, two, two, room, table, x,
                k, &comm),
        left_by(seeded(d01gbz), 2, from, to, k, 500, g, 0.01, x, two, two, two, two, two, two, two, room, table, x, k));
}
