// Adaptive cubature: the degree of its rule, how it divides, what it spends and what it reports.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "xel/d01.h"

using xel::test::ErrorRecord;

namespace {

// Runs the adaptive integrator on boxes whose integrals are known in closed form, and compares its
// value, error estimate, error code and evaluation count with what they should be. Most tests
// build a Result, whose constructor makes the d01fcc call and keeps what it left behind;
// expect_integral adds the check of accuracy. Two tests call d01wcc instead, because their
// integrands need data, which reaches them through Xel_Comm. In both routines minpts goes in as
// the least number of evaluations and comes back as the number used.
constexpr double infinity = std::numeric_limits<double>::infinity();

struct Result {
    Integer minpts;
    // The start value of -7 shows whether a call wrote its outputs: after a refusal it must still
    // be there.
    double finval = -7.0, acc = -7.0;
    ErrorRecord fail;

    // The length of a gives the number of dimensions, so b must be at least as long. As the
    // integration runs inside the constructor, an exception from the integrand leaves no Result
    // behind.
    Result(Xel_PointIntegrand f, const std::vector<double>& a, const std::vector<double>& b, Integer least,
           Integer maxpts, double eps)
        : minpts(least)
    {
        d01fcc(static_cast<Integer>(a.size()), f, a.data(), b.data(), &minpts, maxpts, eps, &finval, &acc, &fail);
    }
};

// Over [start, end] along each axis, within maxpts evaluations.
struct KnownIntegral {
    const char* what;
    std::size_t ndim;
    // The exact value must not be zero, since expect_integral divides by it.
    double start, end, exact;
    Integer maxpts;
    Xel_PointIntegrand f;
};

// One eps is both the tolerance asked for and the relative error allowed, so the integrator has to
// keep its own promise.
void expect_integral(const KnownIntegral& known, double eps)
{
    SCOPED_TRACE(known.what);
    const Result r(known.f, std::vector(known.ndim, known.start), std::vector(known.ndim, known.end), 0, known.maxpts,
                   eps);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_NEAR(r.finval / known.exact, 1, eps);
}

double one(Integer, const double[]) { return 1.0; }
// Over [-1, 1] this varies only from about 1.00000004 to 1.00000027, little enough for a first
// estimate to look accurate although the function isn't constant.
double nearly_one(Integer, const double x[]) { return 1.0 + 1e-7 * std::exp(x[0]); }
// The peak is 100 high at the origin and has fallen to half of that at a distance of 0.1.
double square_peak(Integer, const double x[]) { return 1 / (0.01 + x[0] * x[0] + x[1] * x[1]); }

}  // namespace

TEST(Cubature, TheRuleIsOfDegreeSevenAndItsErrorOfDegreeFive)
{
    // Unequal sides away from the origin keep odd powers from cancelling by symmetry. The second
    // axis runs backwards, from 2 to 1, so the sign of the integral is tested as well.
    const double a[] = {0, 2, -1}, b[] = {2, 1, 1.5};
    for (Integer i = 0; i <= 7; ++i)
        for (Integer j = 0; i + j <= 7; ++j)
            for (Integer k = 0; i + j + k <= 7; ++k) {
                // minpts has to be set anew for each monomial, because the call overwrites it with
                // the count.
                Integer powers[] = {i, j, k}, minpts = 0;
                SCOPED_TRACE(testing::Message() << "powers " << i << " " << j << " " << k);
                Xel_Comm comm{};
                comm.int_data = powers;
                const auto monomial = [](Integer n, const double x[], Xel_Comm* c) {
                    double value = 1.0;
                    for (Integer m = 0; m < n; ++m) value *= std::pow(x[m], c->int_data[m]);
                    return value;
                };
                double exact = 1.0, finval, acc;
                // The integral of a monomial is the product of those along the axes. Powers 1 1 0
                // give 2 * -1.5 * 2.5 = -7.5.
                for (int m = 0; m < 3; ++m)
                    exact *= (std::pow(b[m], powers[m] + 1) - std::pow(a[m], powers[m] + 1)) / (powers[m] + 1);
                ErrorRecord fail;
                // One application of the rule takes 33 points in three dimensions. With maxpts at
                // 33 nothing can be halved, and the result is that of the bare rule. The error
                // code is not checked, as the estimate for higher powers may well miss the
                // tolerance.
                d01wcc(3, monomial, a, b, &minpts, 33, 1e-12, &finval, &acc, &comm, &fail);
                EXPECT_EQ(minpts, 33);
                EXPECT_NEAR(finval, exact, 1e-12 * (1 + std::abs(exact)));
                const bool sixth_power = std::max({i, j, k}) == 6;
                // Up to degree five the error estimate must vanish, and for a sixth power of one
                // variable it must show. The other monomials of degree six and seven, such as 4 2
                // 0 or 7 0 0, may give either.
                EXPECT_TRUE(sixth_power ? acc > 1e-6 : acc < 1e-12 || i + j + k > 5) << acc;
            }
}

// The lower half comes first.
TEST(Cubature, HalvesTheAxisThatNeedsIt)
{
    struct Centres {
        Integer varying, calls;
        std::vector<std::vector<double>> seen;
    };
    for (const Integer axis : {0, 1, 2}) {
        SCOPED_TRACE(axis);
        Centres centres{axis, 0, {}};
        Xel_Comm comm{};
        comm.user_data = &centres;
        const auto f = [](Integer n, const double x[], Xel_Comm* c) {
            auto& data = *static_cast<Centres*>(c->user_data);
            // Each box takes 33 calls and its centre is expected first, so calls 0, 33 and 66 are
            // kept. The coordinates are copied, since x is only lent for the call.
            if (data.calls++ % 33 == 0) data.seen.emplace_back(x, x + n);
            return std::exp(3 * x[data.varying]);
        };
        const double a[] = {-1, -1, -1}, b[] = {1, 1, 1};
        // 99 is three times 33: the whole box and its two halves. As minpts equals maxpts, the
        // halving has to happen even if the loose tolerance is met at once.
        Integer minpts = 99;
        double finval, acc;
        d01wcc(3, f, a, b, &minpts, 99, 1, &finval, &acc, &comm, nullptr);
        std::vector<double> centre(3), lower(3), upper(3);
        // Cutting [-1, 1] at 0 puts the centres of the halves at -0.5 and 0.5. These are exact in
        // binary, so the points can be compared without a tolerance.
        lower[axis] = -0.5;
        upper[axis] = 0.5;
        EXPECT_EQ(centres.seen, (std::vector{centre, lower, upper}));
    }
}

// Mirror images are halved in turn, and so are axes along which the function looks the same.
TEST(Cubature, SymmetricIntegrands)
{
    const double pi = std::acos(-1.0);
    // The exact values are products over the axes. The integral of x^2 exp(-x^2) is sqrt(pi) / 2,
    // which squared gives pi / 4; the tails beyond 5 or 7 don't matter here. The largest of n
    // variables averages n / (n + 1), or 0.8 for four, and 2 + x + x^2 integrates to 14 / 3 over
    // [-1, 1].
    const KnownIntegral cases[] = {
        {"a peak in each quarter", 2, -7, 7, pi / 4, 2100,
         [](Integer, const double x[]) { return std::pow(x[0] * x[1], 2) * std::exp(-x[0] * x[0] - x[1] * x[1]); }},
        {"the same beside the middle", 2, -7, 7, pi / 4, 2100,
         [](Integer, const double x[]) {
             // The shift is so small that mirror images still have nearly equal errors, but no
             // longer identical ones.
             const double u = x[0] - 1e-3, v = x[1] + 2e-3;
             return std::pow(u * v, 2) * std::exp(-u * u - v * v);
         }},
        {"a peak in each octant", 3, -5, 5, std::pow(pi, 1.5) / 8, 50000,
         [](Integer, const double x[]) {
             return std::pow(x[0] * x[1] * x[2], 2) * std::exp(-x[0] * x[0] - x[1] * x[1] - x[2] * x[2]);
         }},
        {"a peak in each quarter, beside the middle of the third axis", 3, -7, 7, std::pow(pi, 1.5) / 4, 50000,
         [](Integer, const double x[]) {
             const double z = x[2] - 0.2;
             return std::pow(x[0] * x[1], 2) * std::exp(-x[0] * x[0] - x[1] * x[1] - z * z);
         }},
        {"infinite at the centre", 2, -1, 1, 8 * std::asinh(1.0), 5000,
         [](Integer, const double x[]) { return 1 / std::hypot(x[0], x[1]); }},
        {"the largest variable", 4, 0, 1, 0.8, 25000,
         [](Integer n, const double x[]) { return *std::max_element(x, x + n); }},
        {"no fourth differences", 5, -1, 1, std::pow(14.0 / 3.0, 5), 5000,
         [](Integer n, const double x[]) {
             double product = 1;
             for (Integer j = 0; j < n; ++j) product *= 2 + x[j] + x[j] * x[j];
             return product;
         }},
    };
    for (const KnownIntegral& known : cases) expect_integral(known, 1e-3);
}

// The rule and its error agree by chance on the first boxes.
TEST(Cubature, DensityInAWideBox)
{
    for (const double eps : {1e-2, 1e-3})
        expect_integral({"normal, of correlation 0.9", 2, -8, 8, 1, 5000,
                         [](Integer, const double x[]) {
                             // For a correlation of 0.9 the factor 1.8 is 2 * 0.9 and 0.19 is 1 -
                             // 0.9^2. The box reaches eight standard deviations each way, so the
                             // integral is 1 to well within eps.
                             const double square = (x[0] * x[0] - 1.8 * x[0] * x[1] + x[1] * x[1]) / 0.19;
                             return std::exp(-square / 2) / (2 * std::acos(-1.0) * std::sqrt(0.19));
                         }},
                        eps);
}

// On the whole box both rules agree to a thousandth, at nearly twice the integral.
TEST(Cubature, DensityOfAPlume)
{
    const auto density = [](Integer, const double x[]) {
        const double u = (x[0] - 255) / 36, v = (x[1] - 68) / 12;
        return std::exp(-(u * u + v * v) / 2) / (2 * std::acos(-1.0) * 36 * 12);
    };
    // The part of a standard normal distribution between two limits, which are given in standard
    // deviations.
    const auto share = [](double from, double to) {
        return (std::erf(to / std::sqrt(2.0)) - std::erf(from / std::sqrt(2.0))) / 2;
    };
    const Result r(density, {0, 0}, {500, 100}, 0, 5000, 1e-3);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    // The density is a product, and so is its integral. Only the upper end of the second axis cuts
    // off a visible part: it lies 32 / 12, or about 2.7, standard deviations from the middle.
    EXPECT_NEAR(r.finval, share(-255.0 / 36, 245.0 / 36) * share(-68.0 / 12, 32.0 / 12), 1e-3);
}

// Errors that jump towards a singularity don't cause others to be halved.
TEST(Cubature, SingularityBesideTheCentre)
{
    double exact = 0;
    // The pole at (0.5, 0.4) divides the square into four rectangles with sides 0.5 or 1.5 and 0.6
    // or 1.4. Each has the pole at a corner, where the integral of 1 / r has this closed form.
    for (const double a : {0.5, 1.5})
        for (const double b : {0.6, 1.4}) exact += a * std::asinh(b / a) + b * std::asinh(a / b);
    expect_integral({"a pole", 2, -1, 1, exact, 10000,
                     [](Integer, const double x[]) { return 1 / std::hypot(x[0] - 0.5, x[1] - 0.4); }},
                    1e-4);
}

// Where no fourth difference tells an axis, those that don't matter take few evaluations.
TEST(Cubature, AxesWithoutEffect)
{
    // Halving each of seven axes once would make 128 boxes, leaving 78 of the 10000 evaluations
    // for each, while the three axes that matter need only 8 boxes. The exact values are volume
    // times mean: for the kink, 0.4 + 2 * 0.6^3 / 6 = 0.472.
    const KnownIntegral cases[] = {
        {"three of seven", 7, 0, 1, 1.0 / 27, 10000,
         [](Integer, const double x[]) { return std::pow(x[0] * x[1] * x[2], 2); }},
        {"an effect beside the centre alone", 5, -1, 1, 32 * (0.25 + 1.0 / 3), 2000,
         [](Integer, const double x[]) { return std::abs(x[0] * x[1]) + x[2] * x[2]; }},
        {"an effect in the corners alone", 5, -1, 1, 32 * (1.0 / 3 + 1.0 / 27), 25000,
         [](Integer, const double x[]) { return x[0] * x[0] + std::pow(x[1] * x[2] * x[3], 2); }},
        {"no effect along any axis from the centre", 4, -1, 1, 16 * (1.0 / 15 + 1.0 / 45), 20000,
         [](Integer, const double x[]) { return std::pow(x[0] * x[1], 2) * (x[0] * x[0] + std::pow(x[1] * x[2], 2)); }},
        {"a kink across two of five", 5, 0, 1, 0.472, 10000,
         [](Integer, const double x[]) { return std::abs(x[0] - x[1] - 0.4); }},
    };
    for (const KnownIntegral& known : cases) expect_integral(known, 1e-4);
    // Each square averages 1 / 12 over the unit interval, so the two give 1 / 6, and the
    // exponential gives (1 - exp(-10)) / 10.
    expect_integral({"squares, which the rule has exactly, times what is steep along another axis", 3, 0, 1,
                     (1 - std::exp(-10.0)) / 60, 20000,
                     [](Integer, const double x[]) {
                         return (std::pow(x[0] - 0.5, 2) + std::pow(x[1] - 0.5, 2)) * std::exp(-10 * x[2]);
                     }},
                    1e-8);
    expect_integral({"a cylinder", 3, -1, 1, 2 * std::acos(-1.0), 150000,
                     [](Integer, const double x[]) { return x[1] * x[1] + x[2] * x[2] < 1 ? 1.0 : 0.0; }},
                    1e-3);
}

TEST(Cubature, SpendsWhatItMayAndMust)
{
    const struct {
        const char* what;
        Xel_PointIntegrand f;
        // In two dimensions a box costs 17 evaluations and a halving 34, so the count runs 17, 51,
        // 85 and so on. A least of 52 therefore takes 85, while 68 can't be reached within 68 and
        // ends at 51 with an error. Within 1000 the last total is 969, as 1003 would be too many.
        Integer minpts, maxpts, code, used;
    } cases[] = {
        {"accurate at once", one, 17, 10000, XE_NOERROR, 17},
        {"seems accurate, and may be halved", nearly_one, 0, 51, XE_NOERROR, 51},
        {"seems accurate, and may not", nearly_one, 0, 50, XE_NOERROR, 17},
        {"at least 52", one, 52, 10000, XE_NOERROR, 85},
        {"at least more than fits", one, 68, 68, XE_QUAD_MAX_INTEGRAND_EVAL, 51},
        {"one application", square_peak, 0, 17, XE_QUAD_MAX_INTEGRAND_EVAL, 17},
        {"too few", square_peak, 0, 1000, XE_QUAD_MAX_INTEGRAND_EVAL, 17 * 57},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Result r(c.f, {-1, -1}, {1, 1}, c.minpts, c.maxpts, 1e-9);
        EXPECT_EQ(r.fail.code, c.code) << r.fail.message;
        EXPECT_EQ(r.minpts, c.used);
    }
    // A reversed axis changes the sign: 2 * -3 = -6. An axis of no length leaves an error of
    // exactly zero.
    EXPECT_DOUBLE_EQ(Result(one, {0, 3}, {2, 0}, 0, 17, 1e-9).finval, -6.0);
    EXPECT_EQ(Result(one, {0, 3}, {2, 3}, 0, 17, 1e-9).acc, 0.0);

    // Where nothing shows at first, what minpts asks for is spent all over the box.
    const auto narrow = [](Integer, const double x[]) {
        // The integrand is 1 on a square of side 0.2 and 0 elsewhere, so its integral is 0.04.
        // Points that miss the square show nothing but zeros, and an error estimate made from them
        // gives no reason to go on.
        return std::abs(x[0] - 0.55) < 0.1 && std::abs(x[1] + 0.45) < 0.1 ? 1.0 : 0.0;
    };
    EXPECT_NEAR(Result(narrow, {-1, -1}, {1, 1}, 2000, 10000, 1e-2).finval, 0.04, 0.001);
}

TEST(Cubature, RefusesArguments)
{
    const struct {
        std::size_t ndim;
        Integer minpts, maxpts;
        // The NaN case is there because a plain eps <= 0 is false for NaN.
        double eps;
        Integer code;
        const char* says;
    } cases[] = {
        {1, 0, 99, 1, XE_INVALID_INT_RANGE_2, "Correct range is 2 <= ndim <=  15."},
        {16, 0, 99, 1, XE_INVALID_INT_RANGE_2, "Value 16 given to ndim"},
        {2, 100, 99, 1, XE_2_INT_ARG_LT, "maxpts = 99 while minpts = 100."},
        {2, 0, 99, 0, XE_REAL_ARG_LE, "eps must not be less than or equal to 0.0"},
        {2, 0, 99, std::nan(""), XE_REAL_ARG_LE, "eps = nan"},
        {3, 0, 32, 1, XE_QUAD_MAX_INTEGRAND_CONS, "maxpts <  33."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        const std::vector<double> a(c.ndim), b(c.ndim, 1.0);
        const Result r(one, a, b, c.minpts, c.maxpts, c.eps);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        // A refusal sets minpts to 0, even where 100 was passed in, but leaves finval alone.
        EXPECT_EQ(r.minpts, 0);
        EXPECT_EQ(r.finval, -7.0);
    }
}

// Points and lines where the integrand is infinite are avoided; elsewhere nothing non-finite is told as a success.
TEST(Cubature, NonFiniteIntegrands)
{
    const struct {
        const char* what;
        // Infinity marks the cases that must end in an error. Two of them are less plain: a
        // constant 1e308 over an area of 4 exceeds the largest double, and about 2% of the
        // integral of (1 - x)^-0.9 lies between 1 and the double just below it, far more than the
        // tolerance.
        double exact;
        Xel_PointIntegrand f;
    } cases[] = {
        {"infinite at the centre", 8 * std::asinh(1.0),
         [](Integer, const double x[]) { return 1 / std::hypot(x[0], x[1]); }},
        {"infinite on a line", 8, [](Integer, const double x[]) { return 1 / std::sqrt(std::abs(x[0])); }},
        {"infinite on the other line", 8, [](Integer, const double x[]) { return 1 / std::sqrt(std::abs(x[1])); }},
        {"a spike", 8, [](Integer, const double x[]) { return 1 / std::sqrt(std::abs(x[0] - 1e-200)); }},
        {"infinite in two corners", 32.0 / 3 * (std::pow(2, 1.25) - std::sqrt(2)),
         [](Integer, const double x[]) { return std::pow(2 - x[0] - x[1], -1.75) + std::pow(2 + x[0] + x[1], -1.75); }},
        {"not a number in half of the box", infinity, [](Integer, const double x[]) { return std::sqrt(x[0]); }},
        {"infinite in a corner", infinity, [](Integer, const double x[]) { return x[0] + x[1] > 1.8 ? -infinity : 1; }},
        {"steeper at 1 than numbers near it can tell", infinity,
         [](Integer, const double x[]) { return std::pow(1 - x[0], -0.9); }},
        {"too large", infinity, [](Integer, const double[]) { return 1e308; }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Result r(c.f, {-1, -1}, {1, 1}, 0, 200000, 1e-3);
        EXPECT_EQ(r.fail.code, c.exact == infinity ? XE_QUAD_MAX_INTEGRAND_EVAL : XE_NOERROR) << r.fail.message;
        // The first condition keeps the result of a failed case from being compared with infinity.
        EXPECT_TRUE(c.exact == infinity || std::abs(r.finval / c.exact - 1) < 2e-3) << r.finval;
    }
    // An exception thrown by the integrand must pass through the integrator to the caller with its
    // type unchanged.
    EXPECT_THROW(
        Result([](Integer, const double x[]) { return x[0] < 0.1 ? throw x[0] : 1.0; }, {0, 0}, {1, 1}, 0, 99, 1),
        double);
}
