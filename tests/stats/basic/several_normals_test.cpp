// Probabilities of two and more normal variables, and of the range of several.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/d01.h"
#include "xel/internal/d01.h"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// Compares probabilities of joint normal variables and of the studentised range with closed forms,
// identities and separate integrals. Many multivariate tests build their input with Equal, and
// they look at the error code as well as the value, since an estimate that misses its tolerance is
// still returned. The range tests go from probability to deviate and back, then rebuild the
// probability from its integrands. Where probabilities are tiny, ratios are compared, because an
// absolute tolerance would let 0 pass.
const double pi = std::acos(-1.0);

double normal(double x)
{
    ErrorRecord fail;
    return g01eac(Xel_LowerTail, x, &fail);
}

TEST(BivariateNormal, HasClosedForms)
{
    ErrorRecord fail;
    const auto p = [&](double a, double b, double rho) { return g01hac(a, b, rho, &fail); };
    const double infinity = std::numeric_limits<double>::infinity();
    for (const double rho : {-1.0, -0.7, 0.0, 0.5, 1.0}) {
        // At the origin rho = 0.5 gives 1/4 + (pi / 6) / (2 pi) = 1/3, and rho = -1 gives 0, as
        // two opposite variables are never both negative.
        EXPECT_NEAR(p(0.0, 0.0, rho), 0.25 + std::asin(rho) / (2.0 * pi), 1e-16);
        EXPECT_NEAR(p(infinity, 0.3, rho), normal(0.3), 1e-15);
        EXPECT_EQ(p(0.3, -infinity, rho), 0.0);
    }
    for (const double rho : {-0.999999, -0.3, 0.0, 0.8, 1.0 - 1e-12}) {
        for (const double a : {-3.0, -0.2, 0.0, 1e-200, 1.5}) {
            // Changing the sign of the second variable turns its lower part into the upper one, so
            // the two terms add up to the probability of the first alone.
            EXPECT_NEAR(p(a, 0.4, rho) + p(a, -0.4, -rho), normal(a), 1e-15) << a << ' ' << rho;
            EXPECT_NEAR(p(a, 0.4, rho), p(0.4, a, rho), 1e-15) << a << ' ' << rho;
        }
    }
    EXPECT_NEAR(p(-6.0, -7.0, 0.0) / (normal(-6.0) * normal(-7.0)), 1.0, 1e-13);
    EXPECT_DOUBLE_EQ(p(-2.0, 1.0, 1.0), normal(-2.0));
    // The second variable is minus the first here, which leaves the first between -1.5 and 1.
    EXPECT_NEAR(p(1.0, 1.5, -1.0), normal(1.0) - normal(-1.5), 1e-16);
    EXPECT_EQ(fail.code, XE_NOERROR);
    for (const double rho : {-1.0, 0.5, 1.0}) {
        EXPECT_TRUE(std::isnan(p(NAN, 0.0, rho)));
        EXPECT_TRUE(std::isnan(p(0.0, NAN, rho)));
    }
}

struct Equal {  // n variables of mean 0 and variance 1 with one correlation
    std::vector<double> a, b, mu, sig;
    Integer n;

    Equal(Integer n, double rho, double from, double to) : a(n, from), b(n, to), mu(n, 0.0), sig(n * n, rho), n(n)
    {
        for (Integer i = 0; i < n; ++i) sig[i * n + i] = 1.0;
    }
    double probability(Xel_TailProbability tail, double tol, Integer maxpts, XelError* fail) const
    {
        return g01hbc(tail, n, a.data(), b.data(), mu.data(), sig.data(), n, tol, maxpts, fail);
    }
};

TEST(MultivariateNormal, HasClosedForms)
{
    ErrorRecord fail;
    // All of n variables with the correlation 1/2 are negative with the probability 1/(n + 1).
    for (Integer n = 1; n <= 6; ++n) {
        const double tol = n <= 3 ? 1e-9 : 1e-4;
        EXPECT_NEAR(Equal(n, 0.5, 0.0, 0.0).probability(Xel_LowerTail, tol, 100000, &fail), 1.0 / (n + 1), tol);
        EXPECT_EQ(fail.code, XE_NOERROR) << n;
        EXPECT_NEAR(Equal(n, 0.5, 0.0, 0.0).probability(Xel_UpperTail, tol, 100000, &fail), 1.0 / (n + 1), tol);
    }
    // Independent variables far out: the relative accuracy counts.
    for (Integer n = 1; n <= 4; ++n) {
        // By symmetry this is the probability of lying between 4 and 5, about 3.1e-5; for four
        // variables the product is near 1e-18.
        const double one = normal(-4.0) - normal(-5.0);
        EXPECT_NEAR(Equal(n, 0.0, 4.0, 5.0).probability(Xel_Central, 1e-5, 10000, &fail) / std::pow(one, n), 1.0, 1e-5);
        // The lower tail doesn't depend on a, which is 0 and above b here; in the same way the
        // upper tail below leaves b aside.
        EXPECT_NEAR(Equal(n, 0.0, 0.0, -5.0).probability(Xel_LowerTail, 1e-5, 10000, &fail) / std::pow(normal(-5.0), n),
                    1.0, 1e-5);
        EXPECT_NEAR(Equal(n, 0.0, 5.0, 0.0).probability(Xel_UpperTail, 1e-5, 10000, &fail) / std::pow(normal(-5.0), n),
                    1.0, 1e-5);
    }
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(MultivariateNormal, OfVariablesThatAreNearlyTheSame)
{
    // Given what they have in common the variables are independent: the references are integrals over that alone.
    const struct {
        Integer n;
        double rho, b, p;
    } table[] = {{4, 0.995, 1.0, 0.823398246712},
                 {5, 0.99, 0.0, 0.453586902512},
                 {5, 0.995, 1.0, 0.820961923741},
                 {8, 0.9, 0.0, 0.321097552439},
                 {8, 0.995, 1.0, 0.816139521332}};
    // With rho = 0.995 the part a variable has to itself has the standard deviation sqrt(0.005) =
    // 0.07. Given the common part, the probability is then almost a step, which is hard to
    // integrate.
    for (const auto& row : table) {
        ErrorRecord fail;
        const double p = Equal(row.n, row.rho, 0.0, row.b).probability(Xel_LowerTail, 1e-3, 20000, &fail);
        EXPECT_NEAR(p / row.p, 1.0, 1e-3) << row.n << ' ' << row.rho;
        EXPECT_EQ(fail.code, XE_NOERROR) << row.n << ' ' << row.rho;
    }
}

TEST(MultivariateNormal, OfTenVariables)
{
    const Equal half(10, 0.5, 0.0, 0.0);
    ErrorRecord fail;
    EXPECT_NEAR(11.0 * half.probability(Xel_LowerTail, 1e-3, 10000, &fail), 1.0, 1e-3);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // 40 points don't reach 1e-6: the estimate comes back all the same, within 5 percent, together
    // with XE_ACC.
    EXPECT_NEAR(11.0 * half.probability(Xel_UpperTail, 1e-6, 40, &fail), 1.0, 0.05);
    EXPECT_EQ(fail.code, XE_ACC);
}

// The budget is enough if the variable that decides most isn't the last one.
TEST(MultivariateNormal, TakesLimitsInAnyOrder)
{
    Equal mixed(6, 0.5, 0.0, 0.0);
    mixed.b = {4.0, 3.0, 2.0, 1.0, 0.0, -1.0};
    ErrorRecord fail;
    EXPECT_NEAR(mixed.probability(Xel_LowerTail, 1e-3, 1000, &fail) / 0.125462062428, 1.0, 1e-3);
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(MultivariateNormal, FindsWhatLiesFarBeyondTheSeparateTails)
{
    // The first variable is nearly the sum of the others over sqrt(2): about -7.2 where both are below -5.
    const double q = std::sqrt(0.4995), sig[] = {1, 0, 0, q, 1, 0, q, 0, 1}, b[] = {0, -5, -5}, mu[] = {0, 0, 0};
    ErrorRecord fail;
    // Given the other two, the first variable has the variance 1 - 2 * 0.4995 = 0.001, so it's
    // almost surely below its limit 0. What is left is the square of normal(-5), about 8e-14.
    const double p = g01hbc(Xel_LowerTail, 3, nullptr, b, mu, sig, 3, 1e-6, 1000, &fail);
    EXPECT_NEAR(p / std::pow(normal(-5.0), 2.0), 1.0, 1e-6);
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(MultivariateNormal, ScalesAndReadsTheLowerTriangle)
{
    const double b[] = {3.0, 1.0, 2.0}, mu[] = {1.0, 1.0, -2.0};
    // 99 stands where nothing may be read: above the diagonal and, in the rows of length 4, behind
    // the third column.
    const double by_rows[] = {4.0, 99, 99, 99, 1.0, 1.0, 99, 99, -2.0, 0.5, 9.0, 99};
    const double by_columns[] = {4.0, 1.0, -2.0, 99, 1.0, 0.5, 99, 99, 9.0};
    ErrorRecord fail;
    const double p = g01hbc(Xel_LowerTail, 3, nullptr, b, mu, by_rows, 4, 1e-8, 1000, &fail);
    Xel_MvnBlock block;
    Integer ifail = 1;
    EXPECT_EQ(g01hbf_c("l", 3, nullptr, b, mu, by_columns, 3, 1e-8, 1000, &ifail, &block), p);
    EXPECT_EQ(ifail, 0);
    // The same from the standardised variables.
    const double z[] = {1.0, 0.0, 4.0 / 3.0}, zero[] = {0, 0, 0};
    const double correlations[] = {1, 0, 0, 0.5, 1, 0, -1.0 / 3.0, 1.0 / 6.0, 1};
    EXPECT_NEAR(g01hbc(Xel_LowerTail, 3, nullptr, z, zero, correlations, 3, 1e-8, 1000, &fail), p, 1e-9);
}

TEST(MultivariateNormal, HasAnIntegrandForCallers)
{
    const Equal independent(4, 0.0, 0.0, 0.7);
    Xel_MvnBlock block;
    Integer ifail = 1;
    g01hbf_c("L", 4, nullptr, independent.b.data(), independent.mu.data(), independent.sig.data(), 4, 1e-3, 1000,
             &ifail, &block);
    EXPECT_EQ(ifail, 0);
    Xel_Comm comm{};
    // g01hby_c finds the problem through user_data, so g01hbf_c must have filled block before. Two
    // of the four variables are given by x, and the other two contribute normal(0.7) each.
    comm.user_data = &block;
    const double x[] = {0.3, -1.1};
    EXPECT_NEAR(g01hby_c(2, x, &comm), g01maz_f(x[0]) * g01maz_f(x[1]) * std::pow(normal(0.7), 2.0), 1e-15);
}

TEST(MultivariateNormal, TellsWhatItCannotDo)
{
    ErrorRecord fail;
    // Four variables can't share a correlation below -1/3: at -0.9 the smallest eigenvalue is 1 -
    // 3 * 0.9 = -1.7.
    Equal indefinite(4, -0.9, 0.0, 1.0);
    EXPECT_EQ(indefinite.probability(Xel_Central, 1e-4, 1000, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_POS_DEF);
    indefinite.sig[0] = 0.0;
    indefinite.probability(Xel_Central, 1e-4, 1000, &fail);
    EXPECT_EQ(fail.code, XE_POS_DEF);
    EXPECT_NEAR(Equal(5, 0.5, 0.0, 0.0).probability(Xel_LowerTail, 1e-9, 100, &fail), 1.0 / 6.0, 1e-2);
    EXPECT_EQ(fail.code, XE_ACC);
    EXPECT_NEAR(Equal(3, 0.5, 0.0, 0.0).probability(Xel_LowerTail, 1e-16, 1000, &fail), 0.25, 1e-12);
    EXPECT_NE(fail.code, XE_NOERROR);
}

double range(double q, double v, Integer ir)
{
    Integer ifail = 1;
    const double p = g01emf_c(q, v, ir, &ifail);
    EXPECT_EQ(ifail, 0);
    return p;
}

TEST(StudentizedRange, OfTwoIsStudentsT)
{
    ErrorRecord fail;
    // The difference of two variables has sqrt(2) times the deviation of one, hence the division
    // of q.
    for (const double v : {1.0, 2.5, 10.0, 90.0, 2000.0})
        for (const double q : {0.01, 1.0, 4.0, 60.0})
            EXPECT_NEAR(range(q, v, 2), g01ebc(Xel_TwoTailConfid, q / std::sqrt(2.0), v, &fail), 1e-9) << v << ' ' << q;
    // Agreement with the normal distribution to 1e-12 means that 1e4 degrees of freedom count as
    // infinitely many; Student's t would still differ by more.
    EXPECT_NEAR(range(3.0, 1e4, 2), g01eac(Xel_TwoTailConfid, 3.0 / std::sqrt(2.0), &fail), 1e-12);
}

TEST(StudentizedRange, DeviatesAreThoseOfTheTables)
{
    const struct {
        double p, v;
        Integer ir;
        double q;
    } table[] = {
        {0.95, 10, 3, 3.877}, {0.95, 20, 10, 5.008}, {0.99, 5, 5, 8.421}, {0.95, 60, 20, 5.241}, {0.99, 1e9, 4, 4.403}};
    for (const auto& row : table) {
        Integer ifail = 1;
        EXPECT_NEAR(g01fmf_c(row.p, row.v, row.ir, &ifail), row.q, 1e-3) << row.v << ' ' << row.ir;
        EXPECT_EQ(ifail, 0);
    }
    for (const Integer ir : {2, 7, 200})
        for (const double v : {1.0, 6.0, 300.0, 1e5})
            for (const double p : {1e-5, 0.3, 0.9, 0.99999}) {
                Integer ifail = 1;
                EXPECT_NEAR(range(g01fmf_f(p, v, ir, &ifail), v, ir), p, 1e-8) << ir << ' ' << v << ' ' << p;
            }
}

TEST(StudentizedRange, IsTheIntegralOfItsIntegrands)
{
    for (const double v : {3.0, 12.0, 150.0}) {
        // The estimated standard deviation scatters about 1 by roughly 1 / sqrt(2 v), and six
        // times that covers nearly all of it. For v = 3 this is 2.45, so the lower end is held at
        // 0.01 to stay positive.
        const double width = 6.0 / std::sqrt(2.0 * v);
        Integer ifail = 1, points;
        // The integrands below are handed neither 3.5 nor v nor 4. This call is the one that is
        // told them, so it has to come before the integration.
        const double p = g01emf_f(3.5, v, 4, &ifail);
        double integral;
        d01daf_f(std::fmax(1.0 - width, 0.01), 1.0 + width, g01emx_f, g01emw_f, g01emy_f, 1e-7, &integral, &points,
                 &ifail);
        EXPECT_NEAR(integral, p, 1e-5) << v;
    }
    Xel_RangeBlock block{3.5, 4.0, 0.0, 0.0, 0.0, 0.0, 3};
    Xel_Comm comm{};
    comm.user_data = &block;
    ErrorRecord fail;
    double integral, error;
    d01smc(g01emz_c, Xel_Infinite, 0.0, 1e-10, 0.0, 100, &integral, &error, nullptr, &comm, &fail);
    // One integral over the whole line is enough at 2001 degrees of freedom: the standard
    // deviation is taken as known there.
    EXPECT_NEAR(integral, range(3.5, 2001.0, 4), 1e-10);
}

}  // namespace
