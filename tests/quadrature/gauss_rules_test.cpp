// Gauss rules are exact as far as they promise, and tell what they couldn't do.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/d01.h"

using xel::test::ErrorRecord;

namespace {

// The last test asks for counts that are not among these: 7 falls back to 6, and 100 to 64.
constexpr Integer stored_counts[] = {1, 2, 3, 4, 5, 6, 8, 10, 12, 14, 16, 20, 24, 32, 48, 64};
constexpr Integer adjusted = 1, normal = 0;
constexpr double infinity = std::numeric_limits<double>::infinity();

struct Rule {
    std::vector<double> weights, abscissae;
    ErrorRecord fail;

    // npts becomes the size of both vectors and so must not be negative. The filling of -7 is no
    // plausible weight, so an entry that d01bbc leaves alone shows up in a comparison.
    Rule(Xel_GaussRule name, double a, double b, Integer itype, Integer npts)
        : weights(npts, -7.0), abscissae(npts, -7.0)
    {
        d01bbc(name, a, b, itype, npts, weights.data(), abscissae.data(), &fail);
    }
    template <class Function>
    double integrate(Function f) const
    {
        double sum = 0.0;
        for (std::size_t i = 0; i < weights.size(); ++i) sum += weights[i] * f(abscissae[i]);
        return sum;
    }
};

}  // namespace

// The integrals of x^k against each weight function, k up to 2n - 1, in units in which they are moderate.
TEST(GaussRules, AreExactUpToTheirDegree)
{
    const double a = -0.5, b = 1.75;
    for (const Integer n : stored_counts) {
        const Rule legendre(Xel_Legendre, a, b, normal, n), rational(Xel_Rational, a, b, adjusted, n);
        const Rule laguerre(Xel_Laguerre, a, -b, normal, n), hermite(Xel_Hermite, a, b, normal, n);
        for (const Rule* rule : {&legendre, &rational, &laguerre, &hermite})
            ASSERT_EQ(rule->fail.code, XE_NOERROR) << rule->fail.message;
        for (Integer k = 0; k < 2 * n; ++k) {
            SCOPED_TRACE(testing::Message() << n << " points, degree " << k);
            const double length = b - a;
            EXPECT_NEAR(legendre.integrate([&](double x) { return std::pow((x - a) / length, k); }), length / (k + 1),
                        1e-14);
            // With t = (a + b) / (x + b) the range from a to infinity becomes 0 to 1, and dx
            // brings a factor 1 / t^2. The power k + 2 makes up for it and leaves t^k: for k = 4
            // the integral is 1.25 / 5 = 0.25.
            EXPECT_NEAR(rational.integrate([&](double x) { return std::pow((a + b) / (x + b), k + 2); }),
                        (a + b) / (k + 1), 1e-14);
            // The weight functions are exp(b x), up to a, and exp(-b (x - a)^2).
            EXPECT_NEAR(laguerre.integrate([&](double x) { return std::pow(b * (a - x), k) / std::tgamma(k + 1); }),
                        std::exp(a * b) / b, 1e-13);
            // Odd powers of x - a vanish by symmetry, so k = 4 and k = 5 both test the fourth
            // power, m = 2. Gamma(m + 0.5) is the integral of t^(2m) exp(-t^2) and keeps the
            // result moderate.
            const Integer m = k / 2;
            EXPECT_NEAR(
                hermite.integrate([&](double x) { return std::pow(b * (x - a) * (x - a), m) / std::tgamma(m + 0.5); }),
                1 / std::sqrt(b), 1e-13);
        }
    }
}

TEST(GaussRules, IntegrateFunctions)
{
    using std::numbers::pi;
    // The integrands include the weight function here: exp(-x) / x as a whole goes to the Laguerre
    // rule. A negative a + b, as from -1 and 0, makes the rational range run from minus infinity
    // up to a.
    const struct {
        Xel_GaussRule name;
        double a, b, exact;
        Xel_Integrand f;
    } cases[] = {
        {Xel_Legendre, 0, 1, pi, [](double x) { return 4 / (1 + x * x); }},
        {Xel_Legendre, 1, 0, -pi, [](double x) { return 4 / (1 + x * x); }},
        {Xel_Rational, 1, 0, pi / 4, [](double x) { return 1 / (1 + x * x); }},
        {Xel_Rational, -1, 0, pi / 4, [](double x) { return 1 / (1 + x * x); }},
        {Xel_Laguerre, 2, 1, 0.048900510708061120, [](double x) { return std::exp(-x) / x; }},  // E1(2)
        {Xel_Hermite, -1, 3, std::sqrt(pi / 3) * std::exp(-1.0 / 3) * std::cos(2.0),
         [](double x) { return std::exp(-3 * x * x - 6 * x - 3) * std::cos(2 * x); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.name << " from " << c.a);
        ErrorRecord fail;
        EXPECT_NEAR(d01bac(c.name, c.f, c.a, c.b, 32, &fail), c.exact, 1e-10);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    }

    // The twin passes the record on.
    double power = 3.0;
    Xel_Comm comm{};
    comm.real_data = &power;
    const auto f = [](double x, Xel_Comm* c) { return std::pow(x, *c->real_data); };
    // Two points are exact up to degree 3, so x^3 from 0 to 2 gives 4 but for rounding.
    EXPECT_NEAR(d01tac(Xel_Legendre, f, 0, 2, 2, &comm, nullptr), 4.0, 1e-14);
}

TEST(GaussRules, ReportWhatTheyCannotDo)
{
    const auto one = [](double) { return 1.0; };
    // value is what d01bac returns along with the error: the length 2 where it went on with fewer
    // points, 0 where it refused the request.
    const struct {
        Xel_GaussRule name;
        double a, b;
        Integer npts, code;
        const char* says;
        double value;
    } cases[] = {
        {Xel_Legendre, 0, 2, 7, XE_QUAD_GAUSS_NPTS_RULE, "evaluated for 6,", 2.0},
        {Xel_Legendre, 0, 2, 100, XE_QUAD_GAUSS_NPTS_RULE, "evaluated for 64,", 2.0},
        {Xel_Legendre, 0, 2, 0, XE_QUAD_GAUSS_NPTS_RULE, "requested value, 0.", 0.0},
        {Xel_Legendre, 0, 2, -1, XE_QUAD_GAUSS_NPTS_RULE, "requested value, -1.", 0.0},
        {39, 0, 2, 4, XE_BAD_PARAM, "quadrule", 0.0},
        {Xel_Rational, 1, -1, 4, XE_QUAD_GAUSS_CONS, "Rational input is invalid with a+b =  0.000", 0.0},
        {Xel_Laguerre, 1, 0, 4, XE_QUAD_GAUSS_CONS, "Constraint: b != 0.", 0.0},
        {Xel_Hermite, 1, std::nan(""), 4, XE_QUAD_GAUSS_CONS, "Constraint: b > 0.", 0.0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        EXPECT_NEAR(d01bac(c.name, one, c.a, c.b, c.npts, &fail), c.value, 1e-14);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }

    // Six points are used instead of seven. The entry left over has weight 0, so that a sum over
    // the full arrays stays right, and its abscissa 5 lies within the range from 3 to infinity.
    const Rule too_many(Xel_Rational, 3, -1, adjusted, 7);
    EXPECT_EQ(too_many.fail.code, XE_QUAD_GAUSS_NPTS_RULE);
    EXPECT_EQ(too_many.weights[6], 0.0);
    EXPECT_EQ(too_many.abscissae[6], 5.0);

    // exp(-x) from 720 on is too small for some points, but not for the first ones.
    const Rule underflow(Xel_Laguerre, 690, 1, normal, 16);
    // exp(-690) is about 2e-300 and leaves room for the first weight. The last of 16 points lies
    // about 52 further on, where the weight would be near 1e-322, below the normal doubles, and is
    // expected as 0.
    EXPECT_EQ(underflow.fail.code, XE_QUAD_GAUSS_LAG_HER_WTS);
    EXPECT_GT(underflow.weights.front(), 0.0);
    EXPECT_EQ(underflow.weights.back(), 0.0);
    double weights[16], abscissae[16];
    // ifail carries a value in and the status out; 3 stands for the same underflow as above.
    Integer ifail = -1;
    d01bax(690, 1, normal, 16, weights, abscissae, &ifail);
    EXPECT_EQ(ifail, 3);

    ErrorRecord fail;
    // An odd number of points on a symmetric range has one at 0, where the integrand is infinite.
    // The infinite sum is returned as it is, but with an error.
    EXPECT_EQ(d01bac(
                  Xel_Legendre, [](double x) { return 1 / std::abs(x); }, -1, 1, 5, &fail),
              infinity);
    EXPECT_EQ(fail.code, XE_QUAD_BAD_SUBDIV);
}
