// What e04ugc makes of the derivatives that it gets.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "nonlinear_problem.hpp"
#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

// x^2 + 3 y, whose second derivative is in the matrix; and what stands in its place when the function is called.
void parabola(Integer, Integer, Integer, const double x[], double c[], double jacobian[], Xel_Comm* comm)
{
    // Noted before anything is written, so this is what the solver has left in the array. The
    // constant 3 is never set here.
    static_cast<std::vector<double>*>(comm->user_data)->push_back(jacobian[1]);
    c[0] = x[0] * x[0] + 3 * x[1];
    if (comm->flag == 2) jacobian[0] = 2 * x[0];
}

TEST(DerivativeVerification, ConstantsAreInPlaceFromTheSecondCall)
{
    // The matrix is stored by columns: ka says where each begins, and ha counts rows from 1. Row 1
    // is the function and must be at least 2. Row 2 is the objective, y alone, so x has to grow
    // until y can be 0.
    const double a[] = {0, 3, 1}, bl[] = {-1e20, 0, 2, -1e20}, bu[] = {1e20, 5, 1e20, 1e20};
    const Integer ha[] = {1, 1, 2}, ka[] = {0, 1, 3};
    double xs[] = {1, 1, 0, 0}, sinf, f;
    Integer ninf;
    std::vector<double> found;
    Xel_Comm comm{};
    comm.user_data = &found;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    options.verify_grad = Xel_NoCheck;
    xel::test::ErrorRecord fail;
    e04ugc(parabola, nullptr, 2, 2, 1, 0, 2, 2, 3, a, ha, ka, bl, bu, xs, &ninf, &sinf, &f, &comm, &options, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(f, 0, 1e-7);  // y is least where x is large
    ASSERT_GE(found.size(), 2u);
    EXPECT_EQ(found[0], -111111.0);
    EXPECT_EQ(found[1], 3);
    e04xzc(&options, "all", nullptr);
}

// x^2 y + y over x y <= 7, each variable in a unit of its own.
struct Scaled : xel::test::NonlinearProblem {
    // The functions keep a pointer to this object, so that factors changed after construction
    // count. A copy would go on reading the factors of the object it was copied from.
    Scaled(double u, double v) : NonlinearProblem(2, 1, 0)
    {
        add(0, 0);
        add(0, 1);
        bound_row(0, -xel::test::none, 7);
        x = {2 / u, 3 / v, 0};
        objective = [=, this](const double at[], double g[]) {
            const double x = at[0] * u, y = at[1] * v;
            // The solver sees x / u, so by the chain rule a derivative gains the factor u, or v
            // for y.
            g[0] = 2 * x * y * u;
            g[1] = factor_of_gradient * (x * x + 1) * v;
            return x * x * y + y;
        };
        rows = [=, this](const double at[], double c[], const Derivative& set) {
            c[0] = at[0] * u * at[1] * v;
            set(0, 0, factor_of_row * at[1] * v * u);
            set(0, 1, at[0] * u * v);
        };
        // Only the verdict on the derivatives matters, so the solver needn't get to the minimum.
        options.major_iter_lim = 1;
    }
    double factor_of_gradient = 1, factor_of_row = 1;
};

TEST(DerivativeVerification, GivesTheSameVerdictInAnyUnit)
{
    for (const Xel_GradCheck kind : {Xel_SimpleCheck, Xel_CheckObjCon})
        for (const double u : {1e-6, 1.0, 1e7})
            for (const double v : {1e-5, 1.0, 1e6}) {
                SCOPED_TRACE(testing::Message() << kind << ", units " << u << " and " << v);
                Scaled right(u, v), wrong_gradient(u, v), wrong_row(u, v);
                for (Scaled* const p : {&right, &wrong_gradient, &wrong_row}) p->options.verify_grad = kind;
                // A factor of -1 turns the sign of one element only. That of the row is 3 u v at
                // the start, from 3e-11 to 3e13 over these units, so no fixed tolerance could
                // judge it.
                wrong_gradient.factor_of_gradient = wrong_row.factor_of_row = -1;
                const Integer code = right.solve();
                // Stopping at the limit of iterations is fine here, as long as the derivatives
                // aren't blamed.
                EXPECT_TRUE(code != XE_OBJ_DERIV_ERRORS && code != XE_CON_DERIV_ERRORS) << right.message;
                EXPECT_EQ(wrong_gradient.solve(), XE_OBJ_DERIV_ERRORS);
                EXPECT_EQ(wrong_row.solve(), XE_CON_DERIV_ERRORS);
            }
}

TEST(DerivativeVerification, KeepsAwayFromAPole)
{
    xel::test::NonlinearProblem p(2, 0, 1);
    for (const Integer j : {0, 1}) p.add(0, j, 1);
    p.bound_row(0, -10, 10);
    p.x = {1e-9, 1e-9, 0};
    // Where a logarithm would have no value, the answer is -1, and the solver has to carry on from
    // there. At the start even a step of 1e-9 downwards gets that far, and the slopes are about
    // -1e9.
    p.answer = [](const double x[]) { return x[0] > 0 && x[1] > 0 ? 0 : -1; };
    p.objective = [](const double x[], double g[]) {
        for (int j : {0, 1}) g[j] = 1 - 1 / x[j];
        return x[0] + x[1] - std::log(x[0]) - std::log(x[1]);
    };
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    // x - log(x) is least at 1, where it is 1, so the two variables give 2.
    EXPECT_NEAR(p.f, 2, 1e-6);
}

}  // namespace
