// Checks of supplied derivatives and estimates for those that are missing.
#include "optim/dense_nlp/derivative_check.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "optim/dense_nlp/objective.hpp"

namespace {

using namespace xel::optim;
using Outcome = DerivativeCheck::Outcome;

// Tells `function` how to spoil its gradient: an element that isn't set is left untouched, as a
// caller would leave one he can't supply, and a factor other than 1 makes it wrong.
struct Gradient {
    bool set[3] = {true, true, true};
    double factor[3] = {1, 1, 1};
    int calls = 0;
};

// f = exp(x0 / 2) + x0 x1 - 4 x2
void function(Integer, const double x[], double* f, double g[], Xel_Comm* comm)
{
    auto& gradient = *static_cast<Gradient*>(comm->user_data);
    // Counts each evaluation, with or without derivatives.
    ++gradient.calls;
    *f = std::exp(x[0] / 2) + x[0] * x[1] - 4 * x[2];
    if (comm->flag != 2) return;
    const double exact[] = {std::exp(x[0] / 2) / 2 + x[1], x[0], -4};
    for (int j = 0; j < 3; ++j)
        if (gradient.set[j]) g[j] = exact[j] * gradient.factor[j];
}

// Runs one check at (2, 2, -0.25) and keeps what it leaves. The exact gradient there is (e / 2 +
// 2, 2, -4), so no element is so small that a changed sign could go unnoticed.
struct Checked {
    Checked(const Gradient& gradient, Xel_GradCheck kind) : record(1, 3, 0), gradient(gradient)
    {
        comm.first = TRUE;
        // This has to be the member, not the argument: calls are counted in the copy that the
        // tests read afterwards.
        comm.user_data = &this->gradient;
        const bool complete = gradient.set[0] && gradient.set[1] && gradient.set[2];
        // The first argument tells that elements of the objective gradient are missing, the second
        // one the same of the constraints, of which there are none.
        record.level = derivative_level(!complete, false);
        double x[] = {2, 2, -0.25}, g[3];
        SmoothFunction objective(function, 3, g, &comm);
        NonlinearConstraints none(nullptr, 0, 3, nullptr, &comm);
        // Both point into one member array, three forward intervals before three central ones, so
        // that they can still be read when the constructor is done.
        differences.forward = intervals;
        differences.central = intervals + 3;
        outcome = DerivativeCheck{{&none, &objective}, {3, x}, differences, record, &comm, {kind, 1, 3, 1, 3, 0}, 1e-15}
                      .run();
        // Copied because g, in which the derivatives are stored, ends with the constructor.
        for (int j = 0; j < 3; ++j) estimated[j] = objective.jacobian(0, j);
    }
    Xel_Comm comm{};
    DerivativeRecord record;
    Gradient gradient;
    Differences differences;
    double intervals[6] = {}, estimated[3];
    Outcome outcome;
};

TEST(DerivativeCheck, NamesTheWrongElement)
{
    EXPECT_EQ(Checked({}, Xel_CheckObj).outcome, Outcome::right);
    // One call at x gives the value and the gradient, and one at a shifted point gives the
    // difference along the direction.
    EXPECT_EQ(Checked({}, Xel_SimpleCheck).gradient.calls, 2);
    for (const int wrong : {0, 1, 2}) {
        Gradient gradient;
        gradient.factor[wrong] = -1;
        // The direction must have a part along each variable, or a wrong sign in one of them could
        // hide here.
        EXPECT_FALSE(Checked(gradient, Xel_SimpleCheck).record.f_simple.ok);
        const Checked checked(gradient, Xel_CheckObj);
        EXPECT_EQ(checked.outcome, Outcome::wrong);
        for (int j = 0; j < 3; ++j) {
            EXPECT_TRUE(checked.record.f_comp[j].checked);
            EXPECT_EQ(checked.record.f_comp[j].ok, j != wrong);
        }
        // Without a check the same wrong gradient passes: `right` means no more than that no error
        // was found.
        EXPECT_EQ(Checked(gradient, Xel_NoCheck).outcome, Outcome::right);
        gradient.factor[wrong] = 1.8;  // differences tell no more than that it is off
        EXPECT_EQ(Checked(gradient, Xel_CheckObj).outcome, Outcome::wrong);
        // Comparisons with NaN are false, so a mere test for too large an error would let this
        // element pass.
        gradient.factor[wrong] = std::nan("");
        EXPECT_EQ(Checked(gradient, Xel_SimpleCheck).outcome, Outcome::wrong);
    }
}

// Moles beside pascals. Where all variables move alike, one of them goes far beyond its size.
TEST(DerivativeCheck, LeavesNoDoubtOfRightSlopesInMixedUnits)
{
    // Static, because a lambda that captures something can't be converted to the plain function
    // pointer that is needed here. The other tests do the same.
    static double factor;
    const auto energy = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
        // At the start these are 1e4 * 2e-4 = 2 and 1e-5 * 3e5 = 3, of like size, though the
        // variables themselves differ by nine powers of ten.
        const double moles = 1e4 * x[0], bars = 1e-5 * x[1];
        *f = moles * std::log(moles / bars) + bars * bars;
        if (comm->flag != 2) return;
        g[0] = 1e4 * (std::log(moles / bars) + 1) * factor;
        g[1] = 1e-5 * (2 * bars - moles / bars);
    };
    for (const Xel_GradCheck kind : {Xel_SimpleCheck, Xel_CheckObj})
        for (const double of_slope : {1.0, 1.01, -1.0}) {
            // Only the slope by x0 gets the factor. Even 1 percent has to be noticed, while the
            // right slope mustn't be doubted.
            factor = of_slope;
            Xel_Comm comm{};
            comm.first = TRUE;
            double x[] = {2e-4, 3e5}, g[2];
            SmoothFunction objective(energy, 2, g, &comm);
            NonlinearConstraints none(nullptr, 0, 2, nullptr, &comm);
            DerivativeRecord record(1, 2, 0);
            record.level = Xel_AllG_AllJ;
            Differences differences;
            DerivativeCheck{{&none, &objective}, {2, x}, differences, record, &comm, {kind, 1, 2, 1, 2, 0}, 1e-15}
                .run();
            EXPECT_EQ(record.f_simple.ok, factor == 1) << factor << " " << record.f_simple.diff_approx;
        }
}

// Such an element hides in the check along a direction. A right one mustn't seem wrong where costs are rounded.
TEST(DerivativeCheck, FindsTheWrongElementThatHardlyMatters)
{
    static double factor;
    static bool is_rounded;
    const auto cost = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
        *f = 100 * std::exp(x[0] / 10) + x[1] + x[1] * x[1] / 10;
        // Values then change in steps of 0.01, far coarser than the precision of 1e-15 that the
        // check is told. Differences over a very short interval would show nothing but these
        // steps.
        if (is_rounded) *f = std::round(100 * *f) / 100;
        if (comm->flag != 2) return;
        // At (20, 2) the slopes are 10 e^2 = 73.9 and 1.4. A factor of 0.6 takes 0.56 off the
        // second one, less than 1 percent of their sum, so only the check by elements can find it.
        g[0] = 10 * std::exp(x[0] / 10);
        g[1] = (1 + x[1] / 5) * factor;
    };
    const struct {
        double factor;
        bool is_rounded;
        Outcome outcome;
    } cases[] = {{1, false, Outcome::right},
                 {0.6, false, Outcome::wrong},
                 {1.8, false, Outcome::wrong},
                 {1, true, Outcome::right}};
    for (const auto& test : cases) {
        factor = test.factor;
        is_rounded = test.is_rounded;
        Xel_Comm comm{};
        comm.first = TRUE;
        double x[] = {20, 2}, g[2];
        SmoothFunction objective(cost, 2, g, &comm);
        NonlinearConstraints none(nullptr, 0, 2, nullptr, &comm);
        DerivativeRecord record(1, 2, 0);
        record.level = Xel_AllG_AllJ;
        Differences differences;
        const Xel_CheckSpec spec{Xel_CheckObj, 1, 2, 1, 2, 0};
        // The additional parentheses are needed: braces don't keep the preprocessor from splitting
        // a macro's argument at commas.
        EXPECT_EQ((DerivativeCheck{{&none, &objective}, {2, x}, differences, record, &comm, spec, 1e-15}.run()),
                  test.outcome)
            << factor << is_rounded;
    }
}

TEST(DerivativeCheck, EstimatesWhatIsMissing)
{
    Gradient gradient;
    gradient.set[0] = gradient.set[2] = false;
    const Checked checked(gradient, Xel_SimpleCheck);
    EXPECT_EQ(checked.outcome, Outcome::right);
    EXPECT_NEAR(checked.estimated[0], std::exp(1) / 2 + 2, 1e-7);
    // The supplied element is x0 itself and must come through exactly, not be replaced by an
    // estimate.
    EXPECT_EQ(checked.estimated[1], 2);
    EXPECT_NEAR(checked.estimated[2], -4, 1e-8);
    EXPECT_EQ(checked.record.n_grad_missing, 2);
    // Too short an interval drowns in rounding errors, too long a one in curvature. With a value
    // near 7.7, a second derivative of e / 4 and errors of 1e-15, 2 sqrt(1e-15 * 7.7 / 0.68) =
    // 2e-7 balances them.
    EXPECT_GT(checked.differences.forward[0], 1e-9);
    EXPECT_LT(checked.differences.forward[0], 1e-6);
}

TEST(DerivativeCheck, LeavesOutWhatIsSetOnce)
{
    Xel_Comm comm{};
    comm.first = TRUE;
    double x[] = {0.5, 2}, g[2], conjac[2];
    const auto constraint = [](Integer, Integer, const Integer[], const double x[], double c[], double conjac[],
                               Xel_Comm* comm) {
        *c = x[0] * x[0] + 3 * x[1];
        conjac[0] = 2 * x[0];
        // Constant elements may be given in the first call alone. Later calls leave this one as it
        // is, so the check can't tell it from a missing one by a single further call.
        if (comm->first) conjac[1] = 3;
    };
    const auto product = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = x[0] * x[1];
        g[0] = x[1];
        g[1] = x[0];
    };
    SmoothFunction objective(product, 2, g, &comm);
    NonlinearConstraints constraints(constraint, 1, 2, conjac, &comm);
    DerivativeRecord record(1, 2, 1);
    record.level = Xel_AllG_AllJ;
    Differences differences;
    const Xel_CheckSpec spec{Xel_CheckCon, 1, 2, 1, 2, 0};
    EXPECT_EQ((DerivativeCheck{{&constraints, &objective}, {2, x}, differences, record, &comm, spec, 1e-15}.run()),
              Outcome::right);
    EXPECT_TRUE(record.c_comp[0].checked && record.c_comp[0].ok);
    // Not to be checked is different from being wrong: the outcome above is still `right`.
    EXPECT_FALSE(record.c_comp[1].checked);
    EXPECT_EQ(conjac[1], 3) << "it stays";
}

// The intervals found for the one variable of these functions, whose missing derivatives the level tells.
Xel_FD_Interval intervals_of(Xel_Objective f, Xel_Constraints rows, Integer count, Integer level, double x)
{
    Xel_Comm comm{};
    comm.first = TRUE;
    double g[1], conjac[2], intervals[2] = {};
    SmoothFunction objective(f, 1, g, &comm);
    NonlinearConstraints constraints(rows, count, 1, conjac, &comm);
    DerivativeRecord record(1, 1, count);
    record.level = level;
    Differences differences;
    differences.forward = intervals;
    differences.central = intervals + 1;
    // No check is made, so what the run finds here are the intervals for missing derivatives.
    const Xel_CheckSpec spec{Xel_NoCheck, 1, 1, 1, 1, 0};
    DerivativeCheck{{&constraints, &objective}, {1, &x}, differences, record, &comm, spec, 1e-15}.run();
    return record.fd_int[0];
}

// What suits the function that curves most.
TEST(DerivativeCheck, TakesTheShortestCentralInterval)
{
    static double curvatures[2];
    const auto interval_for = [](double first, double second) {
        curvatures[0] = first;
        curvatures[1] = second;
        const auto rows = [](Integer, Integer, const Integer[], const double x[], double c[], double[], Xel_Comm*) {
            // Each derivative of exp(k x) brings another factor k, so suitable intervals shrink
            // about as 1 / k: 10 for k = 0.1, 1/30 for k = 30.
            for (int i : {0, 1}) c[i] = std::exp(curvatures[i] * x[0]);
        };
        // The objective is linear and supplies its slope, so that the rows alone decide on the
        // interval.
        const auto line = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
            *f = x[0];
            g[0] = 1;
        };
        return intervals_of(line, rows, 2, derivative_level(false, true), 0.5).h_central;
    };
    const double flat = interval_for(0.1, 0.1), curved = interval_for(30, 30);
    EXPECT_GT(flat, 2 * curved);
    // One interval serves all rows of a variable, so the flat row mustn't lengthen it: the result
    // is exactly that of two curved rows.
    EXPECT_EQ(interval_for(0.1, 30), curved);
}

// Its values have the same errors wherever terms cancel.
TEST(DerivativeCheck, FindsIntervalsWhereAFunctionVanishes)
{
    static double shift;
    const auto interval_for = [](double given) {
        shift = given;
        const auto parabola = [](Integer, const double x[], double* f, double[], Xel_Comm*) {
            *f = 1e6 * x[0] * x[0] - shift;
        };
        return intervals_of(parabola, nullptr, 0, derivative_level(true, false), 1).h_forward;
    };
    // At x = 1 the value is 1e6 without the shift and 0 with it, but the term that is rounded is
    // 1e6 both times. Errors taken in proportion to the value would be 0 here, and the interval
    // far too short.
    EXPECT_GT(interval_for(1e6), 0.5 * interval_for(0));
}

}  // namespace
