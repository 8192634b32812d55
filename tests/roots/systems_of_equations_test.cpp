// Systems of equations: the published test problems, what the solvers report, and what they ask of the caller's
// function.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "support/error_record.hpp"
#include "xel/c05.h"
#include "xel/internal/c05.h"

using xel::test::ErrorRecord;

namespace {

constexpr double pi = 3.14159265358979323846;

// ---- The problems of J. J. More, B. S. Garbow and K. E. Hillstrom, 1981 ----

void rosenbrock(Integer, const double x[], double f[], Integer*)
{
    f[0] = 1.0 - x[0];
    f[1] = 10.0 * (x[1] - x[0] * x[0]);
}
void powell_singular(Integer, const double x[], double f[], Integer*)
{
    f[0] = x[0] + 10.0 * x[1];
    f[1] = std::sqrt(5.0) * (x[2] - x[3]);
    // Squares, so their rows of the Jacobian vanish where these equations hold: at the solution,
    // 0, its rank is 2 of 4.
    f[2] = (x[1] - 2.0 * x[2]) * (x[1] - 2.0 * x[2]);
    f[3] = std::sqrt(10.0) * (x[0] - x[3]) * (x[0] - x[3]);
}
void powell_badly_scaled(Integer, const double x[], double f[], Integer*)
{
    // x[0] is about 1e-5 at the solution and x[1] about 9, so f[0] rises by nearly 1e5 per unit of
    // the one and by 0.1 per unit of the other.
    f[0] = 1e4 * x[0] * x[1] - 1.0;
    f[1] = std::exp(-x[0]) + std::exp(-x[1]) - 1.0001;
}
void wood(Integer, const double x[], double f[], Integer*)
{
    const double t1 = x[1] - x[0] * x[0], t2 = x[3] - x[2] * x[2];
    f[0] = -200.0 * x[0] * t1 - (1.0 - x[0]);
    f[1] = 200.0 * t1 + 20.2 * (x[1] - 1.0) + 19.8 * (x[3] - 1.0);
    f[2] = -180.0 * x[2] * t2 - (1.0 - x[2]);
    f[3] = 180.0 * t2 + 20.2 * (x[3] - 1.0) + 19.8 * (x[1] - 1.0);
}
void helical_valley(Integer, const double x[], double f[], Integer*)
{
    // The angle in turns. At x[0] = 0 the quotient has no value, so a quarter turn is taken with
    // the sign of x[1]; for x[0] < 0, atan is half a turn off. The start (-1, 0, 0) gives 0.5 and
    // f[0] = -50.
    const double turn =
        x[0] == 0.0 ? std::copysign(0.25, x[1]) : std::atan(x[1] / x[0]) / (2.0 * pi) + (x[0] < 0.0 ? 0.5 : 0.0);
    f[0] = 10.0 * (x[2] - 10.0 * turn);
    f[1] = 10.0 * (std::hypot(x[0], x[1]) - 1.0);
    f[2] = x[2];
}
void chebyquad(Integer n, const double x[], double f[], Integer*)
{
    std::fill_n(f, n, 0.0);
    for (Integer j = 0; j < n; ++j) {
        double before = 1.0, now = 2.0 * x[j] - 1.0;
        const double twice = 2.0 * now;
        for (Integer i = 0; i < n; ++i) {
            f[i] += now;
            // Recurrence T(i+1) = 2 y T(i) - T(i-1). The new value is worked out from before while
            // that is still the old one; exchange then hands the old now on to it. For x = 0.75, y
            // is 0.5 and now runs 0.5, -0.5, -1.
            before = std::exchange(now, twice * now - before);
        }
    }
    // The mean of T(k), k = i + 1, over the points minus its integral from 0 to 1, which is 0 for
    // odd k and -1 / (k^2 - 1) for even k: i = 1 has k = 2 and adds 1 / 3.
    for (Integer i = 0; i < n; ++i) f[i] = f[i] / n + (i % 2 == 1 ? 1.0 / ((i + 1.0) * (i + 1.0) - 1.0) : 0.0);
}
void brown_almost_linear(Integer n, const double x[], double f[], Integer*)
{
    // Starts at -(n + 1) so that x[i] + sum is 0 when all unknowns are 1; the product is then 1 as
    // well.
    double sum = -(n + 1.0), product = 1.0;
    for (Integer j = 0; j < n; ++j) {
        sum += x[j];
        product *= x[j];
    }
    for (Integer i = 0; i < n - 1; ++i) f[i] = x[i] + sum;
    f[n - 1] = product - 1.0;
}
void boundary_value(Integer n, const double x[], double f[], Integer*)
{
    const double h = 1.0 / (n + 1.0);
    for (Integer i = 0; i < n; ++i) {
        const double left = i > 0 ? x[i - 1] : 0.0, right = i < n - 1 ? x[i + 1] : 0.0;
        f[i] = 2.0 * x[i] - left - right + std::pow(x[i] + (i + 1) * h + 1.0, 3.0) * h * h / 2.0;
    }
}
void trigonometric(Integer n, const double x[], double f[], Integer*)
{
    double sum = 0.0;
    for (Integer j = 0; j < n; ++j) sum += std::cos(x[j]);
    for (Integer i = 0; i < n; ++i) f[i] = n - sum + (i + 1) * (1.0 - std::cos(x[i])) - std::sin(x[i]);
}
void broyden_tridiagonal(Integer n, const double x[], double f[], Integer*)
{
    for (Integer i = 0; i < n; ++i)
        f[i] = (3.0 - 2.0 * x[i]) * x[i] - (i > 0 ? x[i - 1] : 0.0) - (i < n - 1 ? 2.0 * x[i + 1] : 0.0) + 1.0;
}
void variably_dimensioned(Integer n, const double x[], double f[], Integer*)
{
    double sum = 0.0;
    for (Integer j = 0; j < n; ++j) sum += (j + 1) * (x[j] - 1.0);
    // With unknowns of 1 the sum is 0 and so is f. At the start used below, 0.9 down to 0.0, sum
    // is -38.5, and its cube outweighs the rest by far.
    for (Integer i = 0; i < n; ++i) f[i] = x[i] - 1.0 + (i + 1) * sum * (1.0 + 2.0 * sum * sum);
}

void no_solution(Integer, const double x[], double f[], Integer*)
{
    f[0] = x[0] * x[0] + x[1] * x[1] + 1.0;
    f[1] = x[0] - x[1];
}
// Beyond the first step, the logarithm is not defined.
void partly_defined(Integer, const double x[], double f[], Integer*)
{
    // The solver may try an x where f has no value, but may not ask at an x that is no number
    // itself. From 1, where f is 3 and its slope 1, a whole step leads to -2, and log gives NaN.
    ASSERT_FALSE(std::isnan(x[0]));
    f[0] = std::log(x[0]) + 3.0;
}
// Concentration and kelvins: the second equation hides the first one.
void stirred_reactor(Integer, const double x[], double f[], Integer*)
{
    const double reaction = 7.2e10 * std::exp(-8750.0 / x[1]) * x[0];
    f[0] = 1.0 - x[0] - reaction;
    f[1] = 350.0 - x[1] + 209.0 * reaction + 2.1 * (300.0 - x[1]);
}
// a + b t^c through three points.
void power_curve(Integer, const double x[], double f[], Integer*)
{
    const double points[3][2] = {{1, 5}, {2, 0}, {5, -7}};
    for (int i = 0; i < 3; ++i) f[i] = x[0] + x[1] * std::pow(points[i][0], x[2]) - points[i][1];
}
// Two diodes behind resistors at 7 V. From there, f is 1e105 A, and each step takes it down by a factor e only.
void diodes_at_7_volts(Integer, const double x[], double f[], Integer*)
{
    const double between = (x[0] - x[1]) / 1000.0;
    f[0] = (7.0 - x[0]) / 1000.0 - between - 1e-12 * std::expm1(x[0] / 0.02585);
    f[1] = between - 1e-12 * std::expm1(x[1] / 0.02585);
}

double length(const std::vector<double>& v)
{
    double sum = 0.0;
    for (const double element : v) sum += element * element;
    return std::sqrt(sum);
}

// An Xel_Equations has no argument for data of the caller's, so the count and the function behind
// counted live at file scope. A test has to set counted_problem and clear evaluations before it
// solves.
int evaluations;
Xel_Equations counted_problem;
void counted(Integer n, const double x[], double f[], Integer* flag)
{
    ++evaluations;
    counted_problem(n, x, f, flag);
}

}  // namespace

TEST(Systems, PublishedProblems)
{
    const struct {
        const char* what;
        Xel_Equations f;
        std::vector<double> start;
        double least_residual;
        int most_evaluations;
        Integer code = XE_NOERROR;
    } cases[] = {
        {"Rosenbrock", rosenbrock, {-1.2, 1.0}, 0.0, 25},
        {"Powell, badly scaled", powell_badly_scaled, {0.0, 1.0}, 0.0, 200},
        {"Wood", wood, {-3.0, -1.0, -3.0, -1.0}, 0.0, 100},
        {"helical valley", helical_valley, {-1.0, 0.0, 0.0}, 0.0, 30},
        {"Chebyquad 5", chebyquad, {1 / 6., 2 / 6., 3 / 6., 4 / 6., 5 / 6.}, 0.0, 25},
        {"Brown, almost linear", brown_almost_linear, std::vector<double>(10, 0.5), 0.0, 50},
        {"boundary value", boundary_value, std::vector<double>(20, -0.1), 0.0, 30},
        {"variably dimensioned", variably_dimensioned, {0.9, 0.8, 0.7, 0.6, 0.5, 0.4, 0.3, 0.2, 0.1, 0.0}, 0.0, 50},
        {"Broyden, tridiagonal", broyden_tridiagonal, std::vector<double>(100, -1.0), 0.0, 120},
        {"steps out of the domain", partly_defined, {1.0}, 0.0, 25},
        {"stirred reactor", stirred_reactor, {0.5, 500.0}, 0.0, 400},
        {"a power curve, which leads away until the second start", power_curve, {0.0, 1.0, 1.0}, 0.0, 800},
        {"diodes, from the supply's voltage", diodes_at_7_volts, {7.0, 0.0}, 0.0, 450},
        // A singular Jacobian at the solution slows the steps down; others end at a minimum of |f|, which is published.
        // Where the search gets stuck, there are two.
        {"Powell, singular", powell_singular, {3.0, -1.0, 0.0, 1.0}, 0.0, 300, XE_NO_IMPROVEMENT},
        {"Chebyquad 8",
         chebyquad,
         {1 / 9., 2 / 9., 3 / 9., 4 / 9., 5 / 9., 6 / 9., 7 / 9., 8 / 9.},
         0.05930,
         260,
         XE_NO_IMPROVEMENT},
        {"trigonometric", trigonometric, std::vector<double>(10, 0.1), 0.0, 250},
        {"no solution", no_solution, {1.0, 2.0}, 1.0, 100, XE_NO_IMPROVEMENT},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        evaluations = 0;
        counted_problem = c.f;
        const Integer n = static_cast<Integer>(c.start.size());
        std::vector<double> x = c.start, f(n), again(n);
        ErrorRecord fail;
        c05nbc(n, x.data(), f.data(), counted, 1e-10, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_LE(evaluations, c.most_evaluations);
        // With least_residual 0 these two say |f| <= 1e-9. For Chebyquad 8 they leave from 0.0587
        // to 0.0652, so a search that ends at a much different |f| shows.
        EXPECT_GE(length(f), 0.99 * c.least_residual);
        EXPECT_LE(length(f), 1.1 * c.least_residual + 1e-9);
        Integer flag = 1;
        c.f(n, x.data(), again.data(), &flag);
        // f has to belong to the x that is returned, to the last digit, and not to a step tried
        // before or after it.
        EXPECT_EQ(f, again);
    }
}

// Where the steps fail for want of a good Jacobian, they get as short as near a solution.
TEST(Systems, EquationsMayHaveAnyUnit)
{
    // Static, as the lambda can then use it without a capture and still converts to a plain
    // function. The tests below do the same.
    static Integer shift;
    const auto in_odd_units = [](Integer n, const double x[], double f[], Integer* flag) {
        brown_almost_linear(n, x, f, flag);
        // Powers from -5 to 6. Since 7 and 12 share no factor, the ten equations get ten different
        // units, and shift turns them around: equation 0 has 1e-5 for shift 0 and 1e6 for shift
        // 11.
        for (Integer i = 0; i < n; ++i) f[i] *= std::pow(10.0, (7 * i + shift) % 12 - 5);
    };
    for (shift = 0; shift < 12; ++shift) {
        SCOPED_TRACE(shift);
        std::vector<double> x(10, 0.5), f(10);
        ErrorRecord fail;
        c05nbc(10, x.data(), f.data(), in_odd_units, 1e-10, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // Measured again in the plain units, where one bound fits all shifts. The flag may be
        // null, as this function doesn't use it.
        brown_almost_linear(10, x.data(), f.data(), nullptr);
        EXPECT_LT(length(f), 1e-6);
    }
}

// Beside large numbers, the usual difference doesn't show.
TEST(Systems, UnknownsOfAnySizeMayStartAtZeroOrOne)
{
    static double unit;
    const auto shifted = [](Integer n, const double x[], double f[], Integer*) {
        for (Integer i = 0; i < n; ++i) {
            const double rest = i > 0 ? x[i - 1] : x[n - 1];
            // With x = unit * y, f is unit times 3 y + y^2 minus the neighbour's y minus i + 1:
            // the same problem in every unit. So the bound on f below grows with unit too.
            f[i] = 3.0 * x[i] + x[i] * (x[i] / unit) - rest - (i + 1) * unit;
        }
    };
    for (unit = 1e-12; unit < 1e17; unit *= 1e4) {
        SCOPED_TRACE(unit);
        double x[4]{}, f[4];
        ErrorRecord fail;
        c05nbc(4, x, f, shifted, 1e-10, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (const double element : f) EXPECT_LT(std::fabs(element), 1e-8 * unit);
    }

    // A price and a quantity.
    const auto demand_and_supply = [](Integer, const double x[], double f[], Integer*) {
        // Where this holds, x[1] / unit is 2 - x[0], which turns the second equation into 0.3 q^2
        // + q - 1.8 = 0. Its positive root, about 1.296, is what the check expects in whatever
        // unit the price has.
        f[0] = x[1] - unit * (2.0 - x[0]);
        f[1] = x[1] / unit - 0.3 * x[0] * x[0] - 0.2;
    };
    for (unit = 1.0; unit < 1e14; unit *= 10.0)
        for (const double xtol : {1e-10, 0.0}) {
            SCOPED_TRACE(testing::Message() << unit << ", " << xtol);
            double x[] = {1.0, 1.0}, f[2];
            ErrorRecord fail;
            c05nbc(2, x, f, demand_and_supply, xtol, &fail);
            // With a tolerance of 0 the solver may also report that it is too small; x has to be
            // right all the same.
            EXPECT_TRUE(fail.code == XE_NOERROR || (xtol == 0.0 && fail.code == XE_XTOL_TOO_SMALL)) << fail.message;
            EXPECT_NEAR(x[0], (std::sqrt(3.16) - 1.0) / 0.6, 1e-7);
        }
}

// The region where a model is trusted begins as small as x, and grows with each step.
TEST(Systems, StartsMayBeNextToZero)
{
    const auto cosine = [](Integer, const double x[], double f[], Integer*) { f[0] = std::cos(x[0]) - x[0]; };
    for (const double start : {0.0, -1.39e-16, 1e-10, 1e-5}) {
        double x = start, f;
        ErrorRecord fail;
        c05nbc(1, &x, &f, cosine, 1e-8, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << start << fail.message;
        EXPECT_NEAR(x, 0.7390851332151607, 1e-8) << start;
    }
}

// How much of two substances reacts with each other, from next to 0 in float: a few slow steps, then some that go well.
TEST(Systems, NoStepThatGoesWellEndsASearch)
{
    const auto reaction = [](Integer, const double x[], double f[], double jacobian[], Integer, Integer* flag) {
        const float a = static_cast<float>(x[0]), b = static_cast<float>(x[1]), both = static_cast<float>(x[2]);
        // 2 asks for the Jacobian, row by row, and f is then left as it is. With a and b next to
        // 0, the third row starts out as nearly (0, 0, 1) and says little about the reaction.
        if (*flag == 2) {
            const double slopes[] = {1, 0, 1, 0, 1, 1, -8.4 * b, -8.4 * a, 1};
            std::copy_n(slopes, 9, jacobian);
            return;
        }
        f[0] = a + both - 1.8f;
        f[1] = b + both - 0.16f;
        f[2] = both - 8.4f * a * b;
    };
    for (int start = 10; start < 100; ++start) {
        double x[] = {1e-11 * start, 1e-11 * start, 1e-11 * start}, f[3], jacobian[9];
        ErrorRecord fail;
        c05pbc(3, x, f, jacobian, 3, reaction, 1e-3, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << start << fail.message;
    }
}

// Functions computed in single precision: the usual difference shows in no Jacobian.
TEST(Systems, FunctionsMayHaveSevenDigits)
{
    // A plate that is heated and radiates, in kelvin.
    const auto plate = [](Integer, const double x[], double f[], Integer*) {
        // At 300, floats are 3e-5 apart. The usual difference for doubles, about 1.5e-8 of x, is
        // 4.5e-6 here and is lost in this cast: f would not change, and its slope would seem to be
        // 0.
        const float t = static_cast<float>(x[0]);
        f[0] = 5.67e-8f * t * t * t * t + 10.0f * (t - 293.0f) - 2000.0f;
    };
    // A diode behind 1000 ohm at 5 volts: volts and milliamperes.
    const auto diode = [](Integer, const double x[], double f[], Integer*) {
        const float voltage = static_cast<float>(x[0]), current = static_cast<float>(x[1]);
        f[0] = voltage + current - 5.0f;
        f[1] = current - 1e-9f * (std::exp(voltage / 0.026f) - 1.0f);
    };
    // Two shares, which ask for more digits than there are.
    const auto shares = [](Integer, const double x[], double f[], Integer*) {
        const float p = static_cast<float>(x[0]), q = static_cast<float>(x[1]);
        f[0] = p + q - 0.7f;
        f[1] = p * p + q * q * q - 0.2f;
    };
    const struct {
        Integer n;
        Xel_Equations f;
        // 1e-6 is more than the 6e-8 that rounding to float costs. The shares ask for 1e-8, which
        // their values can't resolve, and still have to end with success.
        double start[2], solution[2], xtol = 1e-6;
    } cases[] = {{1, plate, {300.0}, {377.65916}},
                 {1, plate, {500.0}, {377.65916}},
                 {2, diode, {0.6, 1.0}, {0.5774595, 4.4225405}},
                 {2, diode, {0.7, 4.0}, {0.5774595, 4.4225405}},
                 {2, shares, {1.0, 1.0}, {0.1329617, 0.5670383}, 1e-8},
                 {2, shares, {0.1329617, 0.5670383}, {0.1329617, 0.5670383}, 1e-8}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.start[0]);
        double x[] = {c.start[0], c.start[1]}, f[2];
        ErrorRecord fail;
        c05nbc(c.n, x, f, c.f, c.xtol, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (Integer i = 0; i < c.n; ++i) EXPECT_NEAR(x[i], c.solution[i], 1e-5 * c.solution[i]);
    }
}

// Values in float are right to a few digits beside the terms at x, not beside those at the start.
TEST(Systems, FewDigitsExcuseNoMisfit)
{
    // A diode at 12 V behind a resistor: from 1 V, the exponential begins 1e8 times too large.
    static float resistance, leakage;
    const auto circuit = [](Integer, const double x[], double f[], Integer*) {
        const float voltage = static_cast<float>(x[0]), current = static_cast<float>(x[1]);
        f[0] = 12.0f - voltage - resistance * current;
        f[1] = current - leakage * (std::exp(voltage / 0.02585f) - 1.0f);
    };
    Integer right = 0, wrong = 0;
    for (resistance = 100.0f; resistance < 5000.0f; resistance *= 1.1f)
        for (leakage = 1e-10f; leakage < 2e-9f; leakage *= 10.0f) {
            double solution = 0.6, x[] = {1.0, 1.0}, f[2];
            // Solves the circuit by the logarithm instead of the exponential. A pass shrinks the
            // error by about 0.02585 / 11.4, or 1 / 440, so 20 of them are more than enough.
            for (int i = 0; i < 20; ++i) solution = 0.02585 * std::log1p((12.0 - solution) / resistance / leakage);
            ErrorRecord fail;
            c05nbc(2, x, f, circuit, 1e-4, &fail);
            if (fail.code == XE_NOERROR) ++(std::fabs(x[0] - solution) < 0.01 * solution ? right : wrong);
        }
    EXPECT_GT(right, 30) << "of 84";
    EXPECT_LE(wrong, 5);

    // A jump over 0, by 0.001: the difference across it makes a term of any size.
    static float place;
    const auto jump = [](Integer, const double x[], double f[], Integer*) {
        const float distance = static_cast<float>(x[0]) - place;
        // Below place this is less than -0.0002, from place on at least 0.0008, so there is no
        // zero and success would be wrong.
        f[0] = distance + (distance < 0.0f ? -0.0002f : 0.0008f);
    };
    wrong = 0;
    for (place = 0.3f; place < 3.0f; place *= 1.05f) {
        double x = 1.0, f;
        ErrorRecord fail;
        c05nbc(1, &x, &f, jump, 1e-8, &fail);
        wrong += fail.code == XE_NOERROR;
    }
    EXPECT_LE(wrong, 20) << "of 48";
}

// The second equation holds already, and nothing at x tells that the first one has no solution.
TEST(Systems, ARiseAtADistanceIsNoSlope)
{
    static double distance;
    const auto threshold = [](Integer, const double x[], double f[], Integer*) {
        // At least 1 everywhere. At x[0] = 0 the slope is exp(-distance), 0.37 for a distance of 1
        // and exactly 0 beyond about 745, where the exponential underflows and the row of the
        // Jacobian is empty.
        f[0] = 1.0 + std::exp(x[0] - distance);
        f[1] = x[1] - 1.0;
    };
    const auto with_jacobian = [](Integer, const double x[], double f[], double jacobian[], Integer, Integer* flag) {
        const double rise = std::exp(x[0] - distance);
        if (*flag == 1) {
            f[0] = 1.0 + rise;
            f[1] = x[1] - 1.0;
        } else {
            jacobian[0] = rise;
            jacobian[1] = jacobian[2] = 0.0;
            jacobian[3] = 1.0;
        }
    };
    for (distance = 1.0; distance < 1e4; distance *= 1.5) {
        SCOPED_TRACE(distance);
        for (const bool differences : {true, false}) {
            double x[] = {0.0, 1.0}, f[2], jacobian[4];
            ErrorRecord fail;
            if (differences) c05nbc(2, x, f, threshold, 1e-8, &fail);
            else c05pbc(2, x, f, jacobian, 2, with_jacobian, 1e-8, &fail);
            EXPECT_EQ(fail.code, XE_NO_IMPROVEMENT) << differences;
        }
    }
}

// Without flow or voltage, there is nothing in some equations that tells their size.
TEST(Systems, EquationsMayBeEmptyAtTheStart)
{
    static double resistance, leakage;
    // Two loops, in Pa and m3/s.
    const auto pipes = [](Integer, const double x[], double f[], Integer*) {
        // x |x| keeps the sign of the flow, so a pipe that runs backwards loses pressure the other
        // way. Its slope is proportional to |x|, which is 0 at the start: no flow shows in the
        // first three equations there.
        const auto drop = [&](int pipe) { return (pipe + 1) * resistance * x[pipe] * std::fabs(x[pipe]); };
        f[0] = 5e5 - x[3] - drop(0);
        f[1] = 5e5 - x[4] - drop(1);
        f[2] = x[3] - x[4] - drop(2);
        f[3] = x[0] - x[2] - 0.03;
        f[4] = x[1] + x[2] - 0.05;
    };
    Integer solved = 0;
    for (resistance = 1e5; resistance < 1e9; resistance *= 1.5) {
        double x[5]{}, f[5];
        ErrorRecord fail;
        c05nbc(5, x, f, pipes, 1e-8, &fail);
        // f[2] is 0 at the start already, so it is held to 100 Pa, small beside the 5e5 that drive
        // the flow, before a case counts as solved.
        solved += fail.code == XE_NOERROR && std::fabs(f[2]) < 100.0;
    }
    EXPECT_GE(solved, 18) << "of 23";

    // Two diodes behind resistors at 5 V, in V and A.
    const auto diodes = [](Integer, const double x[], double f[], Integer*) {
        const double between = (x[0] - x[1]) / resistance;
        f[0] = (5.0 - x[0]) / resistance - between - leakage * std::expm1(x[0] / 0.02585);
        f[1] = between - leakage * std::expm1(x[1] / 0.02585);
    };
    solved = 0;
    for (resistance = 100.0; resistance < 1e4; resistance *= 2.0)
        for (leakage = 1e-14; leakage < 1e-8; leakage *= 10.0) {
            double x[2]{}, f[2];
            ErrorRecord fail;
            c05nbc(2, x, f, diodes, 1e-8, &fail);
            solved += fail.code == XE_NOERROR && std::hypot(f[0], f[1]) < 1e-6;
        }
    EXPECT_GE(solved, 45) << "of 49";
}

// A diode behind a resistor, in V and A. From 0 V, the first step leads far up the exponential.
TEST(Systems, TheFirstStepMayGoMuchTooFar)
{
    static double resistance, leakage;
    const auto circuit = [](Integer, const double x[], double f[], Integer*) {
        // At 0 V the diode hardly conducts, so the slope is nearly that of the resistor and a
        // whole step leads to almost 5 V. There the exponential is about 1e84.
        f[0] = (5.0 - x[0]) / resistance - leakage * std::expm1(x[0] / 0.02585);
    };
    for (resistance = 10.0; resistance < 1e6; resistance *= 10.0)
        for (leakage = 1e-15; leakage < 1e-8; leakage *= 100.0) {
            SCOPED_TRACE(testing::Message() << resistance << ", " << leakage);
            double x = 0.0, f;
            ErrorRecord fail;
            c05nbc(1, &x, &f, circuit, 1e-10, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LT(std::fabs(f) * resistance, 1e-6);
        }
}

// A tenth of some parts fail within 4.4 hours, nine tenths within 2100: the shape and the scale of their Weibull
// distribution. From (1, 190) the first steps lead to negative ones.
TEST(Systems, StepsToWhereThereIsNoValueArentSlow)
{
    const auto lives = [](Integer, const double x[], double f[], Integer*) {
        const bool has_value = x[0] > 0.0 && x[1] > 0.0;
        // NaN marks where there is no value. pow alone would give one for some of these x, such as
        // a negative shape with a positive scale, and the search could go on there.
        f[0] = has_value ? 0.9 - std::exp(-std::pow(4.4 / x[1], x[0])) : NAN;
        f[1] = has_value ? 0.1 - std::exp(-std::pow(2100.0 / x[1], x[0])) : NAN;
    };
    double x[] = {1.0, 190.0}, f[2];
    ErrorRecord fail;
    c05nbc(2, x, f, lives, 1e-8, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // The equations say (4.4 / scale)^shape = -log 0.9 and (2100 / scale)^shape = -log 0.1. Their
    // quotient is free of the scale and gives the shape, about 0.5; the scale then follows from
    // the first one, about 396.
    const double shape = std::log(std::log(0.1) / std::log(0.9)) / std::log(2100.0 / 4.4);
    EXPECT_NEAR(x[0], shape, 1e-6);
    EXPECT_NEAR(x[1], 4.4 / std::pow(-std::log(0.9), 1.0 / shape), 1e-3);

    // At the edge of where there is one, they end as well.
    const auto root = [](Integer, const double t[], double v[], Integer*) { v[0] = std::sqrt(t[0]) + 1.0; };
    x[0] = 0.0;
    c05nbc(1, x, f, root, 1e-8, &fail);
    EXPECT_EQ(fail.code, XE_NO_IMPROVEMENT) << fail.message;
}

// A search may begin there, as at a full tank, and end there, as without a flow: the steps to where there is no value
// that lead on to 0 say nothing about the other unknown.
TEST(Systems, TheEdgeOfTheDomainIsPartOfIt)
{
    const auto tank = [](Integer, const double x[], double f[], Integer*) {
        // 1 - x[0] becomes negative beyond x[0] = 1, and pow then gives NaN. The start lies on
        // that edge, so a difference taken upwards has no value.
        f[0] = std::pow(1.0 - x[0], 1.5) + x[0] * x[0] + x[1] - 0.9;
        f[1] = x[1] + 2.0 * x[0] - 1.5;
    };
    double x[] = {1.0, 0.5}, f[2];
    ErrorRecord fail;
    c05nbc(2, x, f, tank, 1e-8, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LT(std::hypot(f[0], f[1]), 1e-8);

    const auto flow = [](Integer, const double x[], double f[], Integer*) {
        f[0] = std::sqrt(x[0]);
        f[1] = x[1] * x[1] + x[0] - 12.0;
    };
    // x[0] begins at its solution, 0, with NaN on one side. The other unknown still has to go from
    // 2 to the square root of 12.
    x[0] = 0.0;
    x[1] = 2.0;
    c05nbc(2, x, f, flow, 1e-8, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(x[1], std::sqrt(12.0), 1e-6);
}

// One function jumps over 0, the other is a sum of positive terms: steps get short there all the same.
TEST(Systems, NoSuccessWithoutAZero)
{
    static double a, b;
    const auto jump = [](Integer, const double x[], double f[], Integer*) {
        // Below a, f is less than -b; from a on, it is more than 100 b. As a and b are positive, f
        // changes its sign without a zero.
        f[0] = x[0] < a ? x[0] - a - b : x[0] + 100.0 * b;
    };
    const auto positive = [](Integer, const double x[], double f[], Integer*) {
        // No less than a, which is positive. At the start of 1 the exponential is about 5e173, so
        // f falls by many powers of ten on the way, and that is no sign of a zero.
        f[0] = std::exp(400.0 * x[0]) + a + x[1] * x[1];
        f[1] = x[0] - b * x[1];
    };
    for (a = 0.25; a < 50.0; a *= 1.5)
        for (b = 0.1; b < 50.0; b *= 1.5) {
            SCOPED_TRACE(testing::Message() << a << ", " << b);
            double x[] = {0.0, 0.0}, f[2];
            ErrorRecord fail;
            c05nbc(1, x, f, jump, 1e-8, &fail);
            EXPECT_NE(fail.code, XE_NOERROR);
            x[0] = x[1] = 1.0;
            c05nbc(2, x, f, positive, 1e-8, &fail);
            EXPECT_NE(fail.code, XE_NOERROR);
        }
}

// An implicit step of the reactions of H. H. Robertson, 1966: the derivatives grow by many powers of ten on the way,
// and with them the solver's own scale.
TEST(Systems, ANewScaleAloneIsNoSuccess)
{
    static double unit, step;
    const auto reactions = [](Integer, const double x[], double f[], Integer*) {
        // x[0] is the first amount divided by unit, so unit changes the scale of an unknown but
        // not the problem. back and fast are products of unknowns and have no slope at the start,
        // where these are 0.
        const double slow = 0.04 * unit * x[0], back = 1e4 * x[1] * x[2], fast = 3e7 * x[1] * x[1];
        f[0] = unit * x[0] - 1.0 + step * (slow - back);
        f[1] = x[1] - step * (slow - back - fast);
        // The step terms of the three equations cancel: their sum says that the amounts add up to
        // 1.
        f[2] = x[2] - step * fast;
    };
    for (unit = 1e-5; unit < 2e5; unit *= 10.0)
        for (step = 0.01; step < 200.0; step *= 1.5) {
            SCOPED_TRACE(testing::Message() << unit << ", " << step);
            std::vector<double> x(3), f(3);
            ErrorRecord fail;
            c05nbc(3, x.data(), f.data(), reactions, 1e-8, &fail);
            // The solver may give up here. What it may not do is report success with |f| still
            // near 1, its value at the start.
            EXPECT_TRUE(fail.code != XE_NOERROR || length(f) < 1e-3);
        }
}

// At a minimum of |f| the Jacobian is 0, and nothing follows from how small f is.
TEST(Systems, ASmallMinimumIsNoSolution)
{
    for (const double start : {0.0, 2.0, 4.0, 5.5}) {
        double x = start, f, jacobian;
        ErrorRecord fail;
        c05pbc(
            1, &x, &f, &jacobian, 1,
            [](Integer, const double* at, double* value, double* slope, Integer, Integer* flag) {
                const double y = *at - 3.0;
                if (*flag == 1) *value = 1e-24 * (y * y + 1.0);
                else *slope = 2e-24 * y;
            },
            1e-8, &fail);
        EXPECT_EQ(fail.code, XE_NO_IMPROVEMENT) << start;
    }
}

// From 0, the root's infinite slope makes steps 0, or no numbers where both equations have it.
TEST(Systems, AnInfiniteSlopeIsNoSolution)
{
    static struct Case {
        double root, square, part;
        Integer code;
    } now;
    const auto roots = [](Integer, const double x[], double f[], double jacobian[], Integer, Integer* flag) {
        if (*flag == 1) {
            f[0] = std::sqrt(x[0]) - now.root;
            f[1] = x[1] * x[1] - now.square + now.part * std::sqrt(x[0]);
        } else {
            jacobian[0] = 0.5 / std::sqrt(x[0]);
            jacobian[1] = 0.0;
            // Spelled out for part 0, since 0 times the infinite jacobian[0] would be NaN,
            // although the second equation doesn't depend on x[0] then.
            jacobian[2] = now.part == 0.0 ? 0.0 : now.part * jacobian[0];
            jacobian[3] = 2.0 * x[1];
        }
    };
    // The root of 2 solves its equation but for a rounding error, that of 4 exactly.
    const Case cases[] = {
        {0, 2, 0, XE_NOERROR}, {1, 2, 0, XE_NO_IMPROVEMENT}, {2, 2, 0, XE_NO_IMPROVEMENT}, {0, 4, 1, XE_NOERROR}};
    for (const Case& c : cases) {
        now = c;
        // x[1] is right from the start, so the cases differ in x[0]: with root 0 this is the
        // solution, with 1 or 2 the search can't get away from the infinite slope and must not
        // call that success.
        double x[] = {0.0, std::sqrt(c.square)}, f[2], jacobian[4];
        ErrorRecord fail;
        c05pbc(2, x, f, jacobian, 2, roots, 1e-8, &fail);
        EXPECT_EQ(fail.code, c.code) << c.root << ", " << c.square;
    }
}

// One step solves linear equations, and rounding errors keep f from becoming 0: neither is a lack of progress.
TEST(Systems, LinearEquationsNeedOneStep)
{
    constexpr Integer n = 5;
    const auto cosines = [](Integer, const double x[], double f[], double jacobian[], Integer stride, Integer* flag) {
        for (Integer i = 0; i < n; ++i) {
            if (*flag == 1) f[i] = -0.1 * (i + 1);
            for (Integer j = 0; j < n; ++j) {
                const double element = std::cos(i * n + j + 1.0) + (i == j ? 3.0 : 0.0);
                if (*flag == 1) f[i] += element * x[j];
                else jacobian[i * stride + j] = element;
            }
        }
    };
    Integer out_of_reach = 0;
    for (Integer k = 0; k < 100; ++k) {
        SCOPED_TRACE(k);
        // Half of the runs have a tolerance of 0. Of these 50, more than 40 have to say that it is
        // out of reach, while |f| is down to rounding errors in both halves.
        const double xtol = k % 2 == 0 ? 1e-8 : 0.0;
        std::vector<double> x(n, 0.1 * k), f(n), jacobian(n * n);
        ErrorRecord fail;
        c05pbc(n, x.data(), f.data(), jacobian.data(), n, cosines, xtol, &fail);
        EXPECT_TRUE(fail.code == XE_NOERROR || (xtol == 0.0 && fail.code == XE_XTOL_TOO_SMALL)) << fail.message;
        EXPECT_LT(length(f), 1e-13);
        out_of_reach += fail.code == XE_XTOL_TOO_SMALL;
    }
    EXPECT_GT(out_of_reach, 40) << "for a tolerance of 0";
}

TEST(Systems, ShortStepsAloneAreNoSuccess)
{
    Integer solved = 0;
    // A grid of 33 by 33 starts from 0.5 to 32.5, x[0] by the remainder and x[1] by the quotient:
    // k = 34 is (1.5, 1.5). That makes 1089, of which more than 1000 have to succeed.
    for (Integer k = 0; k < 33 * 33; ++k) {
        const std::vector<double> start{k % 33 + 0.5, k / 33 + 0.5};
        SCOPED_TRACE(testing::Message() << start[0] << ", " << start[1]);
        std::vector<double> x = start, f(2);
        ErrorRecord fail;
        c05nbc(2, x.data(), f.data(), powell_badly_scaled, 1e-8, &fail);
        if (fail.code != XE_NOERROR) continue;
        EXPECT_LT(length(f), 1e-3) << "x can be right to 1e-8 times its length, 9, and f rises by 1e5";
        ++solved;
    }
    EXPECT_GT(solved, 1000);
}

// A decay by its values after one day and after ten: whole steps go too far, and shorter ones are soon next to nothing
// beside the large unknown. And by its first amount and that after ten days: beside it, the whole way of the rate is
// next to nothing.
TEST(Systems, LargeUnknownsHideNoSmallOnes)
{
    struct Decay {
        Xel_Equations equations;
        double amount, slowest, fastest, rate, accuracy;
    };
    const Decay decays[] = {{[](Integer, const double x[], double f[], Integer*) {
                                 f[0] = x[0] * std::exp(-x[1] * 86400.0) - 800.0;
                                 f[1] = x[0] * std::exp(-x[1] * 864000.0) - 300.0;
                             },
                             800.0, 1e-7, 1e-5, std::log(8.0 / 3.0) / 777600.0, 1e-12},
                            {[](Integer, const double x[], double f[], Integer*) {
                                 f[0] = x[0] - 3e5;
                                 f[1] = x[0] * std::exp(-x[1] * 864000.0) - 1e5;
                             },
                             3e5, 3e-7, 4e-6, std::log(3.0) / 864000.0, 1e-9}};
    for (const Decay& decay : decays)
        for (double start = decay.slowest; start < decay.fastest; start *= 1.1) {
            SCOPED_TRACE(testing::Message() << decay.amount << ", " << start);
            double x[] = {decay.amount, start}, f[2];
            ErrorRecord fail;
            // 1e-8 of 800 is 8e-6, more than the rate of 1.3e-6 itself. Judged by the length of x
            // alone, a search could end without having moved x[1] to where it belongs.
            c05nbc(2, x, f, decay.equations, 1e-8, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(x[1], decay.rate, decay.accuracy);
        }
}

// Steps in time of a rod whose temperatures are steady already: f holds nothing but rounding errors.
TEST(Systems, OneJacobianShowsThatTheStartIsTheSolution)
{
    static int calls;
    static double step;
    const auto rod = [](Integer n, const double x[], double f[], Integer*) {
        ++calls;
        for (Integer i = 0; i < n; ++i) {
            const double before = i > 0 ? x[i - 1] : 300.0, after = i + 1 < n ? x[i + 1] : 400.0;
            // Both parts vanish for the straight line from 300 to 400: a temperature is the mean
            // of its neighbours, and x[i] equals the given one. step multiplies the rounding
            // errors of the first part, by nearly 6e4 in the last run.
            f[i] = step * (2.0 * x[i] - before - after) + x[i] - (300.0 + 100.0 * (i + 1) / 51);
        }
    };
    for (step = 0.01; step < 1e5; step *= 7.0) {
        SCOPED_TRACE(step);
        double x[50], f[50];
        for (Integer i = 0; i < 50; ++i) x[i] = 300.0 + 100.0 * (i + 1) / 51;
        ErrorRecord fail;
        calls = 0;
        c05nbc(50, x, f, rod, 1e-8, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // One call at the start and 50 for the differences of a full Jacobian leave one more for a
        // step.
        EXPECT_EQ(calls, 52);
    }
}

// A search goes on from where another one ended, with 1e-30 for an unknown that is 0: its usual differences don't show.
TEST(Systems, MayGoOnFromLeftovers)
{
    const auto planes = [](Integer, const double x[], double f[], Integer*) {
        // The zero is (8, 7, 0). Beside a = -8e-5, a difference relative to c = 1e-30 is far below
        // the last digit of f, so the column for c would come out as 0.
        const double a = x[0] - 8, b = x[1] - 7, c = x[2];
        f[0] = 2 * a + 3 * b + 3 * c;
        f[1] = 3 * a + b - 3 * c;
        f[2] = -a - b + 3 * c;
    };
    for (const double xtol : {1e-3, 1e-5}) {
        double x[] = {7.99992, 7, 1e-30}, f[3];
        ErrorRecord fail;
        c05nbc(3, x, f, planes, xtol, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], 8, 8 * xtol);
    }
}

// Three equal weights on a taut cable, from where it hangs without them. The one in the middle only sinks: differences
// tell nothing about its way aside, which is 0 but for rounding errors.
TEST(Systems, UnknownsMayBeZeroAtTheSolution)
{
    static double weight;
    const auto cable = [](Integer n, const double x[], double f[], Integer*) {
        std::fill_n(f, n, 0.0);
        // The pieces of cable, four for n = 6: each joins the weight at i - 2 to the one at i, and
        // where there is none, the cable ends at a fixed point. The pairs in x are the ways across
        // and down.
        for (Integer i = 0; i <= n; i += 2) {
            const double across = 1.0 + (i < n ? x[i] : 0.0) - (i > 0 ? x[i - 2] : 0.0);
            const double down = (i < n ? x[i + 1] : 0.0) - (i > 0 ? x[i - 1] : 0.0);
            // The tension divided by the piece's length, so that multiplying by across and down
            // gives its two components. Unstretched, a piece is 0.99 long: at the start it is 1,
            // and pull is 1e5 * 0.01 = 1000.
            const double pull = 1e5 * (1.0 - 0.99 / std::hypot(across, down));
            if (i < n) {
                f[i] += pull * across;
                f[i + 1] += pull * down - weight;
            }
            if (i > 0) {
                f[i - 2] -= pull * across;
                f[i - 1] -= pull * down;
            }
        }
    };
    for (weight = 10.0; weight < 1000.0; weight *= 1.1) {
        SCOPED_TRACE(weight);
        std::vector<double> x(6), f(6);
        ErrorRecord fail;
        c05nbc(6, x.data(), f.data(), cable, 1e-8, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LT(length(f), 1e-4 * weight);
    }
}

// A stirred tank whose reaction heats it. With a coarse tolerance, steps are short enough long before f is small.
TEST(Systems, CoarseTolerancesStillNeedSmallValues)
{
    static double feed, heat;
    const auto tank = [](Integer, const double x[], double f[], Integer*) {
        const double reaction = feed * (1.0 - x[0]) * std::exp(x[1] / (1.0 + x[1] / 20.0));
        f[0] = reaction - x[0];
        f[1] = heat * reaction - 2.0 * x[1];
    };
    Integer solved = 0;
    for (feed = 0.01; feed < 1.0; feed *= 1.2)
        for (heat = 5.0; heat < 20.0; heat += 0.5) {
            SCOPED_TRACE(testing::Message() << feed << ", " << heat);
            std::vector<double> x{0.5, 5.0}, f(2);
            ErrorRecord fail;
            c05nbc(2, x.data(), f.data(), tank, 1e-3, &fail);
            // The solver may fail on some of these, but what it calls a solution has to be one.
            // The count at the end keeps the test from passing by failures alone.
            if (fail.code != XE_NOERROR) continue;
            EXPECT_LT(length(f), 0.1);
            ++solved;
        }
    EXPECT_GT(solved, 600) << "of 780";
}

// Where a line touches a circle, the Jacobian is singular: a new one may confirm no solution, however near it is.
TEST(Systems, TheSearchEndsAtASingularSolution)
{
    const auto touching = [](Integer, const double x[], double f[], Integer* flag) {
        // Circle and line touch at (1, 1), where the rows of the Jacobian are (2, 2) and (1, 1).
        f[0] = x[0] * x[0] + x[1] * x[1] - 2.0;
        f[1] = x[0] + x[1] - 2.0;
        // Stops a search that goes on without end. The error code is then neither of the two
        // accepted below, so the test fails instead of hanging.
        if (++evaluations > 1000) *flag = -1;
    };
    for (const double xtol : {1e-8, 0.3, 100.0}) {
        Integer solved = 0;
        for (Integer k = 0; k < 41 * 41; ++k) {
            // A grid in steps of 0.25 from -5 to 5 both ways, 1681 starts. k / 41 divides as
            // integers first: k = 45 gives x = (-4, -4.75).
            double x[] = {k % 41 / 4.0 - 5.0, k / 41 / 4.0 - 5.0}, f[2];
            SCOPED_TRACE(testing::Message() << xtol << " from " << x[0] << ", " << x[1]);
            evaluations = 0;
            ErrorRecord fail;
            c05nbc(2, x, f, touching, xtol, &fail);
            EXPECT_TRUE(fail.code == XE_NOERROR || fail.code == XE_NO_IMPROVEMENT) << fail.message;
            if (fail.code != XE_NOERROR) continue;
            ++solved;
            // Along the line, x = (1 + t, 1 - t) gives f[0] = 2 t^2: a t of 1e-6 shows as 2e-12 in
            // f, so even a tiny f leaves x uncertain by far more than 1e-8.
            EXPECT_LT(std::hypot(x[0] - 1.0, x[1] - 1.0), std::max(1e-6, 20.0 * xtol));
        }
        EXPECT_GT(solved, 1670);
    }
}

namespace {

void rosenbrock_with_jacobian(Integer n, const double x[], double f[], double jacobian[], Integer stride, Integer* flag)
{
    // 1 asks for values. Otherwise the Jacobian is filled by rows that begin stride apart, so
    // entries beyond the second column stay untouched.
    if (*flag == 1) return rosenbrock(n, x, f, flag);
    jacobian[0] = -1.0;
    jacobian[1] = 0.0;
    jacobian[stride] = -20.0 * x[0];
    jacobian[stride + 1] = 10.0;
}

// What an application hands over with its function: here which call is to stop the solver.
struct Stop {
    // calls is raised before it is compared, so stop_at counts from 1, and 0 means that no call
    // stops the solver. wanted keeps the flags in the order they came.
    int calls = 0, stop_at = 0;
    Integer wanted[64] = {};
    Integer count(Integer flag)
    {
        wanted[calls++] = flag;
        return calls == stop_at ? -7 : flag;
    }
};

}  // namespace

TEST(Systems, AllFourFormsSolve)
{
    for (int form = 0; form < 4; ++form) {
        SCOPED_TRACE(form);
        double x[] = {-1.2, 1.0}, f[2], jacobian[6];
        Stop record;
        Xel_Comm comm{};
        comm.user_data = &record;
        ErrorRecord fail;
        const auto plain = [](Integer n, const double* at, double* values, Integer* flag, Xel_Comm* c) {
            static_cast<Stop*>(c->user_data)->count(*flag);
            rosenbrock(n, at, values, flag);
        };
        const auto with_jacobian = [](Integer n, const double* at, double* values, double* j, Integer td, Integer* flag,
                                      Xel_Comm* c) {
            static_cast<Stop*>(c->user_data)->count(*flag);
            rosenbrock_with_jacobian(n, at, values, j, td, flag);
        };
        if (form == 0) c05nbc(2, x, f, rosenbrock, 1e-10, &fail);
        else if (form == 1) c05tbc(2, x, f, plain, 1e-10, &comm, &fail);
        else if (form == 2) c05pbc(2, x, f, jacobian, 3, rosenbrock_with_jacobian, 1e-10, &fail);
        else c05ubc(2, x, f, jacobian, 3, with_jacobian, 1e-10, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], 1.0, 1e-10);
        EXPECT_NEAR(x[1], 1.0, 1e-10);
        EXPECT_EQ(record.calls > 0, form % 2 == 1);
        // The first two forms take no Jacobian. In the others, rows are 3 apart in an array of 6,
        // and after the call the array holds an orthogonal matrix, whose columns are the elements
        // 0 and 3 and the elements 1 and 4.
        if (form < 2) continue;
        EXPECT_NEAR(jacobian[0] * jacobian[1] + jacobian[3] * jacobian[4], 0.0, 1e-14) << "returns a rotation";
        EXPECT_NEAR(std::hypot(jacobian[0], jacobian[3]), 1.0, 1e-14);
    }
}

TEST(Systems, TheCallersFunctionStopsTheSolver)
{
    const struct {
        const char* what;
        int stop_at;
        Integer wanted;
        // For two unknowns, call 1 is the start, 2 and 3 take differences for x[0] and x[1], and 4
        // is the first step. Stopped in call 3, x[1] is still displaced while x[0] is back at
        // -1.2.
        bool displaced;
    } cases[] = {
        {"at the start", 1, 1, false}, {"while differences are taken", 3, 2, true}, {"at a step", 4, 1, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Stop stop{.stop_at = c.stop_at};
        Xel_Comm comm{};
        comm.user_data = &stop;
        double x[] = {-1.2, 1.0}, f[2];
        ErrorRecord fail;
        c05tbc(
            2, x, f,
            [](Integer n, const double* at, double* values, Integer* flag, Xel_Comm* record) {
                rosenbrock(n, at, values, flag);
                *flag = static_cast<Stop*>(record->user_data)->count(*flag);
            },
            1e-10, &comm, &fail);
        EXPECT_EQ(fail.code, XE_USER_STOP);
        EXPECT_EQ(fail.errnum, -7);
        EXPECT_TRUE(fail.says("value = -7")) << fail.message;
        EXPECT_EQ(stop.calls, c.stop_at);
        EXPECT_EQ(stop.wanted[c.stop_at - 1], c.wanted);
        EXPECT_EQ(x[0], -1.2);
        EXPECT_EQ(x[1] != 1.0, c.displaced);
    }
}

// A tank that overflows above a level of 5 and holds no more than 10. Once it doesn't overflow, the level shows in no
// function; far above, these have no value.
TEST(Systems, AnUnknownMayCeaseToMatter)
{
    // Wherever among the first 40 calls the search is stopped, x[1] must still be within 10 of 0.
    // With 0 it runs to its end, and the solution is checked too.
    for (int stop_at = 0; stop_at <= 40; ++stop_at) {
        SCOPED_TRACE(stop_at);
        Stop stop{.stop_at = stop_at};
        Xel_Comm comm{};
        comm.user_data = &stop;
        double x[] = {0.0, 8.0}, f[2];
        ErrorRecord fail;
        c05tbc(
            2, x, f,
            [](Integer, const double* at, double* values, Integer* flag, Xel_Comm* record) {
                values[0] = 30.0 * (std::exp(at[0]) - 18.0);
                // 0 up to a level of 5, so the slope vanishes there and x[1] has no part in f;
                // above 10 the square root is NaN. The first equation doesn't depend on x[1] and
                // is solved by log 18.
                values[1] = std::max(at[1] - 5.0, 0.0) * std::sqrt(10.0 - at[1]);
                *flag = static_cast<Stop*>(record->user_data)->count(*flag);
            },
            1e-8, &comm, &fail);
        EXPECT_LE(std::fabs(x[1]), 10.0);
        if (stop_at > 0) continue;
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], std::log(18.0), 1e-8);
    }
}

TEST(Systems, RefusesArgumentsAndHopelessStarts)
{
    const double infinity = std::numeric_limits<double>::infinity(), nan = std::nan("");
    const auto reciprocal = [](Integer, const double* x, double* f, Integer*) { f[0] = 1.0 / x[0]; };
    const struct {
        const char* what;
        Integer n;
        double start, xtol;
        Integer code;
        const char* says;
    } cases[] = {
        {"no equations", 0, 1.0, 1e-8, XE_INT_ARG_LE, "n must not be less than or equal to 0: n = 0."},
        {"tolerance", 1, 1.0, nan, XE_REAL_ARG_LT, "xtol must not be less than 0.0"},
        {"no memory", 2000000000, 1.0, 1e-8, XE_ALLOC_FAIL, ""},
        {"infinite start", 1, infinity, 1e-8, XE_NO_IMPROVEMENT, ""},
        {"start is not a number", 1, nan, 1e-8, XE_NO_IMPROVEMENT, ""},
        {"f is infinite there", 1, 0.0, 1e-8, XE_NO_IMPROVEMENT, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        double x = c.start, f = -7.0;
        ErrorRecord fail;
        // 2000000000 equations come with arrays of one element: the solver has to fail for want of
        // memory before it uses them.
        c05nbc(c.n, &x, &f, reciprocal, c.xtol, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
    double x[2]{}, f[2], jacobian[4];
    ErrorRecord fail;
    c05pbc(2, x, f, jacobian, 1, rosenbrock_with_jacobian, 1e-8, &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
}

TEST(Systems, TheDriverTakesBandsScalesAndMonitors)
{
    constexpr Integer n = 30;
    const auto solve = [](Integer diagonals, Integer mode, double scale, Integer period, Integer* info) {
        // r holds a packed triangle, n (n + 1) / 2 = 465 numbers for n = 30, and work the five
        // vectors that are handed over separately below.
        std::vector<double> x(n, -1.0), f(n), diag(n, scale), jacobian(n * n), r(n * (n + 1) / 2), work(5 * n);
        Stop record;
        Xel_Comm comm{};
        comm.user_data = &record;
        Integer nfev;
        c05tcs(
            [](Integer size, const double* at, double* values, Integer* flag, Xel_Comm* c) {
                // A flag of 0 is a call to watch, not to compute: values stay as they are. With a
                // period of 0 no such calls are expected, which the check of record.calls shows.
                if (*flag == 0) static_cast<Stop*>(c->user_data)->count(0);
                else broyden_tridiagonal(size, at, values, flag);
            },
            n, x.data(), f.data(), 1e-10, 1000, diagonals, diagonals, 0.0, diag.data(), mode, 100.0, period, info,
            &nfev, jacobian.data(), n, r.data(), work.data(), &work[n], &work[2 * n], &work[3 * n], &work[4 * n],
            &comm);
        EXPECT_TRUE(*info != 0 || length(f) < 1e-9);
        EXPECT_EQ(record.calls > 1, period > 0);
        return nfev;
    };
    Integer info;
    const Integer full = solve(n - 1, 2, 1.0, 0, &info);
    EXPECT_EQ(info, 0);
    // With one diagonal on either side of the main one, unknowns three apart share no equation and
    // can be displaced together: a Jacobian costs 3 calls instead of n = 30.
    EXPECT_EQ(solve(1, 2, 1.0, 1, &info), full - n + 3) << "three columns at a time";
    EXPECT_EQ(info, 0);
    solve(1, 1, 0.0, 0, &info);
    EXPECT_EQ(info, 0) << "the scale is the solver's";
    // Mode 2 takes the caller's scale, and 0 is no scale, so the driver refuses it; mode 1 above
    // got along with the same zeros.
    solve(1, 2, 0.0, 0, &info);
    EXPECT_EQ(info, 1);
}

TEST(JacobianCheck, FindsErrors)
{
    // f = (x^2 - 2, x y - 1) at (1, 1.5), with one element of its Jacobian changed.
    struct Change {
        int element;
        double by;
    };
    const auto f = [](Integer, const double* x, double* values, double* j, Integer td, Integer* flag, Xel_Comm* comm) {
        if (*flag == 1) {
            values[0] = x[0] * x[0] - 2.0;
            values[1] = x[0] * x[1] - 1.0;
            return;
        }
        j[0] = 2.0 * x[0];
        j[1] = 0.0;
        j[td] = x[1];
        j[td + 1] = x[0];
        const Change& change = *static_cast<const Change*>(comm->user_data);
        // Elements count by rows of two, but rows lie td apart: element 2 is j[3] for td = 3.
        // Calls for values have returned above, so the values stay right.
        j[change.element / 2 * td + change.element % 2] += change.by;
    };
    const struct {
        Change change;
        Integer code;
    } cases[] = {{{0, 0.0}, XE_NOERROR},       {{0, -4.0}, XE_DERIV_ERRORS}, {{1, 0.01}, XE_DERIV_ERRORS},
                 {{2, 0.01}, XE_DERIV_ERRORS}, {{3, 0.01}, XE_DERIV_ERRORS}, {{2, std::nan("")}, XE_DERIV_ERRORS}};
    // A copy, since user_data takes a pointer to something that isn't const.
    for (auto c : cases) {
        SCOPED_TRACE(testing::Message() << c.change.element << " by " << c.change.by);
        const double x[] = {1.0, 1.5};
        double values[2], jacobian[6];
        Xel_Comm comm{};
        comm.user_data = &c.change;
        ErrorRecord fail;
        c05zcc(2, x, values, jacobian, 3, f, &comm, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(values[1], 0.5);
        // The check leaves the Jacobian as the function gave it, errors included: index 4 is the
        // last of the four elements where rows are 3 apart.
        EXPECT_EQ(jacobian[4], 1.0 + (c.change.element == 3 ? c.change.by : 0.0));
    }
    // An equation that holds at x is checked like the other.
    const double x[] = {1.0, 1.0};
    double values[2], jacobian[4];
    // Changes a slope of the second equation, x y - 1, which is 0 at (1, 1), so a measure relative
    // to its value would have nothing to go by.
    Change change{2, 0.01};
    Xel_Comm comm{};
    comm.user_data = &change;
    ErrorRecord fail;
    c05zcc(2, x, values, jacobian, 2, f, &comm, &fail);
    EXPECT_EQ(fail.code, XE_DERIV_ERRORS);
}

TEST(JacobianCheck, CallsAndStops)
{
    static Stop stop;
    const auto f = [](Integer n, const double* x, double* values, double* j, Integer td, Integer* flag) {
        // Kept aside until the function has run: a -7 in flag already would make
        // rosenbrock_with_jacobian fill in the Jacobian instead of the values.
        const Integer answer = stop.count(*flag);
        rosenbrock_with_jacobian(n, x, values, j, td, flag);
        *flag = answer;
    };
    const double x[] = {-1.2, 1.0};
    double values[2], jacobian[4];
    // Only a call for values can stop the check.
    const struct {
        // The first of the 6 calls is for the Jacobian, so a stop there is ignored and the other
        // five follow.
        int stop_at, calls;
        Integer code;
    } cases[] = {{0, 6, XE_NOERROR}, {1, 6, XE_NOERROR}, {2, 2, XE_USER_STOP}, {6, 6, XE_USER_STOP}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.stop_at);
        // The record is static, so a case would otherwise go on with the calls and flags of the
        // one before.
        stop = {.stop_at = c.stop_at};
        ErrorRecord fail;
        c05zbc(2, x, values, jacobian, 2, f, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(fail.errnum, c.code == XE_USER_STOP ? -7 : 0);
        EXPECT_EQ(stop.calls, c.calls);
        EXPECT_EQ(stop.wanted[0], 2);
        EXPECT_EQ(stop.wanted[1], 1);
    }
    ErrorRecord fail;
    c05zbc(0, x, values, jacobian, 2, f, &fail);
    EXPECT_EQ(fail.code, XE_INT_ARG_LE);
    c05zbc(2, x, values, jacobian, 1, f, &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
}
