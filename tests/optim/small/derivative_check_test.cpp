// Checks of derivatives by all that make one: the same verdict in any unit.
#include <gtest/gtest.h>

#include <cstdint>
#include <numbers>

#include "smooth_problem.hpp"

namespace {

using namespace xel::test;
using V = std::vector<double>;

// Every other code counts as acceptance, so a solver that merely runs out of its one permitted
// iteration has not refused anything.
bool is_refusal(Integer code) { return code == XE_DERIV_ERRORS || code == XE_OBJ_DERIV_ERRORS; }

// Whether a check at the start refuses the derivatives. The last four can look at each element, too.
const std::string checks[] = {"e04hcc", "e04yac", "e04gbc", "e04kbc", "e04lbc", "e04dgc", "e04ucc", "e04unc", "e04ugc"};
// The name picks the branch: the two plain checkers return early, four solvers go through
// minimise, and the last three are called here with arrays of their own. kind reaches the solvers
// alone, so e04hcc and e04yac do the same whichever kind is given.
bool refuses(const std::string& name, const SmoothProblem& problem, Xel_GradCheck kind = Xel_SimpleCheck)
{
    // A copy, since the routines may move x while problem.start has to stay as it was.
    V x = problem.start;
    // The number of residuals is found by evaluating them once at the start and counting.
    const Integer n = x.size(), m = problem.residuals(x.data()).size();
    double f;
    V values(m), jacobian(m * n), g(n);
    ErrorRecord fail;
    Xel_Comm comm{};
    comm.user_data = const_cast<SmoothProblem*>(&problem);
    // Zeroed after the evaluation that counted the residuals, so that calls ends up with what the
    // routine itself asked for. TakeThreeCalls relies on this.
    problem.calls = 0;
    using namespace callers;
    if (name == "e04hcc") e04hcc(n, objective, x.data(), &f, g.data(), &comm, &fail);
    if (name == "e04yac") e04yac(m, n, residuals, x.data(), values.data(), jacobian.data(), n, &comm, &fail);
    if (name == "e04hcc" || name == "e04yac") return is_refusal(fail.code);

    // The check comes before the iterations, so one iteration is enough to learn the verdict. Both
    // limits are set because the same lambda serves solvers of different kinds.
    const auto adapt = [kind](Xel_Optim_Options& options) {
        options.deriv_check = TRUE;
        options.verify_grad = kind;
        options.print_deriv = Xel_D_NoPrint;
        options.max_iter = options.major_iter_lim = 1;
    };
    if (name == "e04gbc" || name == "e04kbc" || name == "e04lbc" || name == "e04dgc")
        return is_refusal(minimise(name, problem, adapt).fail.code);

    Xel_Optim_Options options;
    // Has to come before the settings below, which change single members of the initialised
    // structure.
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    adapt(options);
    // Element n of the bounds is for the one linear row of e04ugc; the other two solvers have no
    // constraints and use the first n. y stays all zeros.
    const V lower(n + 1, -1e20), upper(n + 1, 1e20), y(m);
    if (name == "e04ucc")
        e04ucc(n, 0, 0, nullptr, n, lower.data(), upper.data(), objective, nullptr, x.data(), &f, g.data(), &options,
               &comm, &fail);
    if (name == "e04unc")
        e04unc(m, n, 0, 0, nullptr, n, lower.data(), upper.data(), y.data(), residuals, nullptr, x.data(), &f,
               values.data(), jacobian.data(), n, &options, &comm, &fail);
    if (name == "e04ugc") {
        // The linear part is a single row of ones: each column holds one element, in row 1. For n
        // = 3 rows is {1, 1, 1} and starts is {0, 1, 2, 3}, so rows count from 1 but positions
        // from 0, and the last start is the number of elements.
        const V a(n, 1.0);
        const std::vector<Integer> rows(n, 1);
        std::vector<Integer> starts;
        for (Integer j = 0; j <= n; ++j) starts.push_back(j);
        // e04ugc wants a value for the row behind those of the variables, so x grows to n + 1
        // elements before its data pointer is taken.
        x.push_back(0);
        Integer infeasible;
        double sum;
        e04ugc(nullptr, objective, n, 1, 0, n, 0, -1, n, a.data(), rows.data(), starts.data(), lower.data(),
               upper.data(), x.data(), &infeasible, &sum, &f, &comm, &options, &fail);
    }
    // Releases what the solver attached to options. It gets no error record, so fail still holds
    // the solver's verdict for the next line.
    e04xzc(&options, "all", nullptr);
    return is_refusal(fail.code);
}

// A decay a exp(-b t) + c t is fitted to the values that it had at the start, and a few per cent more.
struct Decay {
    // The start is divided by these and the function multiplies by them again, so the residuals
    // stay the same but for rounding. Units of 1e-5, 30 and 1e3 make the start 3.1e5, 0.0233 and
    // -4e-4.
    V unit{1, 1, 1};  // of a, b and c
    // The first divides the residuals of the fit; the second is a further residual that no
    // variable changes.
    double unit_of_values = 1, offset = 0;
    // With -1 all derivatives are right, and factor has no effect.
    int wrong = -1;  // the derivative by this variable
    double factor = -1;

    SmoothProblem problem() const
    {
        // The function returned outlives this object, which may be a temporary as in
        // Decay{}.problem(), so it keeps a copy instead of this.
        const Decay decay = *this;
        const V natural{3.1, 0.7, -0.4};
        V start;
        for (int j = 0; j < 3; ++j) start.push_back(natural[j] / unit[j]);
        return {start, [decay, natural](const double x[]) {
                    std::vector<Dual> v(3), r;
                    for (int j = 0; j < 3; ++j) {
                        v[j] = x[j] * decay.unit[j];
                        // The chain rule: a step of 1 in x[j] moves the natural variable by
                        // unit[j].
                        v[j].slope[j] = decay.unit[j];
                    }
                    for (const double t : {0.2, 0.5, 1.0, 1.7, 2.6}) {
                        // The shift keeps the residuals away from 0 at the start. At t = 1 the
                        // model gives 1.139 and y is 1.285, which leaves a residual of -0.146.
                        const double y = 1.04 * (natural[0] * std::exp(-natural[1] * t) + natural[2] * t) + 0.1;
                        r.push_back((v[0] * exp(-t * v[1]) + t * v[2] - y) * (1 / decay.unit_of_values));
                    }
                    // Added even when it is 0, so there are always six residuals. An offset of 300
                    // puts 90000 into the sum of squares, beside which the changes of the other
                    // terms are tiny.
                    r.push_back(decay.offset);
                    // Only slopes are spoilt, after all values are complete, so values and
                    // derivatives contradict each other in this one variable.
                    if (decay.wrong >= 0)
                        for (Dual& residual : r) residual.slope[decay.wrong] *= decay.factor;
                    return r;
                }};
    }
};

TEST(DerivativeChecks, GiveTheSameVerdictInAnyUnit)
{
    // The braces fill unit, unit_of_values and offset in this order, and wrong keeps its -1. The
    // cases differ in scale or by a constant, neither of which makes a derivative right or wrong.
    const struct {
        const char* name;
        Decay decay;
    } cases[] = {{"as it stands", {}},
                 {"small numbers", {{1e6, 1e6, 1e6}}},
                 {"large numbers", {{1e-7, 1e-7, 1e-7}}},
                 {"pascals beside years", {{1e-5, 30, 1e3}}},
                 {"small values", {{1, 1, 1}, 1e6}},
                 {"a large constant", {{1, 1, 1}, 1, 300}}};
    for (const auto& c : cases)
        for (const std::string& check : checks) {
            SCOPED_TRACE(check + ", " + c.name);
            EXPECT_FALSE(refuses(check, c.decay.problem()));
            EXPECT_FALSE(refuses(check, c.decay.problem(), Xel_CheckObj));
            // A factor of -1 turns the sign and 0 leaves the derivative out. With three variables
            // and two kinds of check this makes 12 refusals to expect beside the 2 acceptances
            // above, for each pair of case and check.
            for (const double factor : {-1.0, 0.0})
                for (const int j : {0, 1, 2}) {
                    Decay decay = c.decay;
                    decay.wrong = j;
                    decay.factor = factor;
                    EXPECT_TRUE(refuses(check, decay.problem())) << "variable " << j << " times " << factor;
                    EXPECT_TRUE(refuses(check, decay.problem(), Xel_CheckObj)) << "variable " << j;
                }
        }
}

// Parts of a variable that counts seconds since 1970 are weeks, while the function changes within minutes.
TEST(DerivativeChecks, KnowTimesSince1970)
{
    for (const std::string check : {"e04hcc", "e04yac", "e04gbc", "e04kbc", "e04dgc", "e04ucc", "e04unc"})
        for (const double factor : {1.0, -1.0}) {
            // The start is 100 s after the origin, so time is 1.67 minutes. A step of a thousandth
            // of x[0] would be 1.7e6 s, nearly 20 days, while the sine repeats every 377 s.
            const SmoothProblem problem{
                {1.7e9 + 100, 2}, [=](const double x[]) {
                    Dual time = (x[0] - 1.7e9) / 60, height = x[1];
                    // One second is a sixtieth of a minute; a factor of -1 turns the sign of this
                    // derivative and leaves the one by height right.
                    time.slope[0] = factor / 60;
                    height.slope[1] = 1;
                    return std::vector<Dual>{height * sin(time), exp(-0.5 * time * time) + height};
                }};
            EXPECT_EQ(refuses(check, problem), factor < 0) << check;
        }
}

// J. J. More, B. S. Garbow and K. E. Hillstrom, Testing unconstrained optimization software, 1981: Brown and Dennis.
// The last variable has a hundredth of the terms.
TEST(DerivativeChecks, TellSmallMistakesFromErrorsOfTheValues)
{
    // error is the largest relative error put into the values, and factor spoils the derivative by
    // the last variable alone.
    const auto problem = [](double error, double factor) {
        return SmoothProblem{{25, 5, -5, -1}, [=](const double x[]) {
                                 std::vector<Dual> v(4), r;
                                 std::uint64_t digits = 0;
                                 for (int j = 0; j < 4; ++j) {
                                     v[j] = x[j];
                                     v[j].slope[j] = 1;
                                     // The errors are derived from x itself, so the same point
                                     // always gives the same value, while a tiny step gives quite
                                     // different errors. Unsigned arithmetic may wrap around here
                                     // without harm.
                                     digits = 31 * digits + static_cast<std::uint64_t>(std::fabs(x[j]) * 1e14);
                                 }
                                 for (int i = 1; i <= 20; ++i) {
                                     const double t = i / 5.0;
                                     const Dual a = v[0] + t * v[1] - std::exp(t);
                                     const Dual b = v[2] + std::sin(t) * v[3] - std::cos(t);
                                     r.push_back(a * a + b * b);
                                     digits = digits * 6364136223846793005u + 1442695040888963407u;
                                     // The shift leaves 24 bits, so the quotient runs from 0 to
                                     // just below 2 and the bracket from -1 to just below 1. With
                                     // error = 1e-6 a value is off by at most a millionth of
                                     // itself. The slopes get no such error.
                                     r.back().value *= 1 + error * (static_cast<double>(digits >> 40) / 0x1p23 - 1);
                                     r.back().slope[3] *= factor;
                                 }
                                 return r;
                             }};
    };
    for (const std::string check : {"e04hcc", "e04yac", "e04kbc", "e04gbc"}) {
        // A derivative that is 10 per cent too large has to be noticed when the values are exact;
        // below, right derivatives have to pass although the values are disturbed.
        EXPECT_TRUE(refuses(check, problem(0, 1.1))) << check;
        for (const double error : {0.0, 1e-12, 1e-10, 1e-8, 1e-6})
            EXPECT_FALSE(refuses(check, problem(error, 1))) << check << ", " << error;
    }
}

// At the centre of a circle derivatives vanish, whatever their sign.
TEST(DerivativeChecks, LookFurtherWhereNothingChanges)
{
    const auto circle = [](double sign) {
        return SmoothProblem{{0, 0}, [=](const double x[]) {
                                 // x holds plain numbers, so r carries no slopes until the next
                                 // line writes them. At the start they are 0 for either sign; at
                                 // (0.1, 0) the value is 3.99 and the slope -0.2 or 0.2, so only a
                                 // look away from the start can tell.
                                 Dual r = 4 - x[0] * x[0] - x[1] * x[1];
                                 for (int j : {0, 1}) r.slope[j] = -2 * x[j] * sign;
                                 // Given twice so that there are as many residuals as variables.
                                 return std::vector<Dual>{r, r};
                             }};
    };
    for (const std::string& check : checks) {
        EXPECT_FALSE(refuses(check, circle(1))) << check;
        EXPECT_TRUE(refuses(check, circle(-1))) << check;
    }
}

// A buoy at (8, 8 cos 90°), where rounding errors have left y 4.9e-16 instead of 0. Its distances from two marks are
// right to the last digit, and so is that from a pier along y = 6, which depends on y alone.
TEST(DerivativeChecks, MoveWhatRoundingErrorsHaveLeftOf0)
{
    for (const double factor : {1.0, -1.0}) {
        const SmoothProblem buoy{{8, 8 * std::cos(std::numbers::pi / 2)}, [=](const double x[]) {
                                     const std::vector<Dual> v = variables(x, 2);
                                     std::vector<Dual> misfits;
                                     // The marks are (2, 8) and (2, -8), both sqrt(36 + 64) = 10
                                     // away from the start, so both misfits begin at 0.
                                     for (const double y : {8, -8})
                                         misfits.push_back(sqrt(square(v[0] - 2) + square(v[1] - y)) - 10);
                                     // Doubles just below 6 lie 8.9e-16 apart, so this value
                                     // cannot follow steps in proportion to a y of 4.9e-16. It is
                                     // present only with right derivatives, which must not be
                                     // refused because of it; without it there are still two
                                     // residuals for two variables.
                                     if (factor > 0) misfits.push_back(6 - v[1] - 6);
                                     for (Dual& misfit : misfits) misfit.slope[1] *= factor;
                                     return misfits;
                                 }};
        for (const std::string check : {"e04yac", "e04gbc", "e04unc"})
            EXPECT_EQ(refuses(check, buoy), factor < 0) << check << ", " << factor;
    }
}

// The viscosity of water in Pa s, a exp(E / (k T)): E is 2.6e-20 J, and the sum of squares always next to 0. At a
// perfect fit it is 0 with all its slopes.
TEST(DerivativeChecks, TakeASmallUnitForASize)
{
    const auto viscosity = [](const Dual& a, const Dual& energy, double kelvins) {
        // At 300 K the exponent is 2.6e-20 / 4.14e-21 = 6.28 and the result 8.0e-4. A step in
        // energy that is not tiny itself, say 1e-8, would make the exponent overflow exp.
        return 1e-6 * a * exp(energy * (1 / (1.380649e-23 * kelvins)));
    };
    for (const double factor : {1.0, -1.0})
        for (const bool is_perfect : {false, true}) {
            const SmoothProblem water{{1.5, 2.6e-20}, [=](const double x[]) {
                                          const std::vector<Dual> v = variables(x, 2);
                                          std::vector<Dual> misfits;
                                          // The imperfect data differ a little: at 300 K they are
                                          // 8.4e-4 against 8.0e-4, so the misfit is about -4e-5
                                          // and its square about 2e-9.
                                          for (const double kelvins : {280, 300, 320, 340})
                                              misfits.push_back(viscosity(v[0], v[1], kelvins) -
                                                                (is_perfect ? viscosity(1.5, 2.6e-20, kelvins).value
                                                                            : 1.6e-6 * std::exp(1880 / kelvins)));
                                          for (Dual& misfit : misfits) misfit.slope[1] *= factor;
                                          return misfits;
                                      }};
            for (const std::string check : {"e04yac", "e04hcc", "e04kbc", "e04dgc"}) {
                // The gradient of the sum is made of products of misfit and slope, all 0 at a
                // perfect fit, so a turned sign leaves it unchanged. e04yac sees the slopes of
                // each residual and has to refuse still.
                if (is_perfect && factor < 0 && check != "e04yac") continue;  // 0 is right there whatever its sign
                EXPECT_EQ(refuses(check, water), factor < 0) << check << ", " << factor << is_perfect;
            }
        }
}

// On the flank of a narrow peak the curvature changes even over the shortest step.
TEST(DerivativeChecks, TakeTheHessianOfANarrowPeak)
{
    // Static, so that the lambda can use it without a capture; with a capture it would not convert
    // to a plain function pointer.
    static double sign;
    const auto peak = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        const double z = x[0] - 1e4;
        *f = 1e3 * x[0] - std::exp(-0.5 * z * z) + x[1] * x[1];
        g[0] = 1e3 + z * std::exp(-0.5 * z * z);
        g[1] = 2 * x[1];
    };
    const auto curvature = [](Integer, const double x[], double hesl[], double hesd[], Xel_Comm*) {
        const double z = x[0] - 1e4;
        // The derivative of g[0]. At z = 0.6 it is 0.64 exp(-0.18) = 0.53, which lies between the
        // peak and the point z = 1 where the curvature changes its sign.
        hesd[0] = sign * (1 - z * z) * std::exp(-0.5 * z * z);
        hesd[1] = 2;
        hesl[0] = 0;
    };
    for (const double factor : {1.0, -1.0}) {
        sign = factor;
        double x[]{1e4 + 0.6, 1}, g[2], hesl[1], hesd[2];
        ErrorRecord fail;
        e04hdc(2, peak, curvature, x, g, hesl, hesd, nullptr, &fail);
        EXPECT_EQ(fail.code, factor > 0 ? XE_NOERROR : XE_DERIV_ERRORS);
    }
}

TEST(DerivativeChecks, KeepWithinBounds)
{
    SmoothProblem problem{{1, 2}, [](const double x[]) {
                              // The start lies on the lower bound of x_0, so a step down gives
                              // NaN, and only a step up can be compared with the slope, which is 0
                              // there.
                              Dual root = std::pow(x[0] - 1, 1.5), line = x[1] - 3 * x[0];  // no number for x_0 < 1
                              root.slope[0] = 1.5 * std::sqrt(x[0] - 1);
                              line.slope[0] = -3;
                              line.slope[1] = 1;
                              return std::vector<Dual>{root + 1, line};
                          }};
    problem.lower = {1, -5};
    problem.upper = {4, 5};
    EXPECT_FALSE(refuses("e04kbc", problem));
}

TEST(DerivativeChecks, TakeThreeCalls)
{
    for (const std::string check : {"e04hcc", "e04yac"}) {
        const SmoothProblem problem = Decay{}.problem();
        EXPECT_FALSE(refuses(check, problem));
        // Differences by one variable at a time would take a call at the start and one for each of
        // the three variables, four in all.
        EXPECT_EQ(problem.calls, 3);
    }
}

}  // namespace
