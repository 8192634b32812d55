// Problems with a thousand variables and more, whose solutions their multipliers prove.
#include "scalable_problems.hpp"

namespace {

using namespace xel::test;

enum Supplied { all, some, no_derivatives };

template <class Problem>
void solves(Problem& p, Supplied supplied)
{
    SCOPED_TRACE(testing::Message() << p.n << " variables, derivatives " << supplied);
    p.options.obj_deriv = p.options.con_deriv = supplied == all;
    if (supplied != all) {
        p.leaves_gradient = [=](Integer j) { return supplied == no_derivatives || j % 2 != 0; };
        p.leaves_jacobian = [=](Integer i, Integer j) { return supplied == no_derivatives || (i + j) % 2 == 0; };
    }
    const Integer code = p.solve();
    EXPECT_TRUE(code == XE_NOERROR || (supplied != all && code == XE_NOT_REQUIRED_ACC)) << p.message;
    EXPECT_LT(p.optimality_error(), supplied == all ? 1e-6 : 1e-4);
}

TEST(ScalableNonlinearPrograms, ChainOfEquations)
{
    for (const Supplied supplied : {all, some, no_derivatives}) {
        ChainedRosenbrock p(1000);
        solves(p, supplied);
    }
    ChainedRosenbrock large(16000);
    solves(large, all);
    EXPECT_LT(large.options.nf, 100);
}

TEST(ScalableNonlinearPrograms, OptimalControl)
{
    for (const Supplied supplied : {all, some, no_derivatives}) {
        Pendulum p(200);
        solves(p, supplied);
    }
    // The trapezoidal rule errs with the square of the step.
    double effort[3];
    for (const Integer k : {0, 1, 2}) {
        Pendulum p((200 << k) + 1);
        solves(p, all);
        effort[k] = p.f;
    }
    EXPECT_NEAR((effort[1] - effort[0]) / (effort[2] - effort[1]), 4.0, 0.5);
}

// The multipliers of quadratic programs that end too early tell nothing.
TEST(ScalableNonlinearPrograms, FewMinorIterations)
{
    Oscillator p(200);
    p.options.minor_iter_lim = 20;
    solves(p, all);
    EXPECT_NEAR(p.f, 4.3208, 1e-4);
    EXPECT_LE(p.options.major_iter, 30);
}

TEST(ScalableNonlinearPrograms, ObstacleUnderASurface)
{
    for (const Supplied supplied : {all, some}) {
        MinimalSurface p(supplied == all ? 40 : 16);
        p.options.max_sb = p.n;
        solves(p, supplied);
    }
}

TEST(ScalableNonlinearPrograms, InfeasibleControl)
{
    Pendulum p(200, 0.05);  // too weak a motor
    EXPECT_EQ(p.solve(), XE_NONLIN_NOT_FEASIBLE);
    EXPECT_GT(p.sinf, 1.0);
    EXPECT_GT(p.ninf, 0);
}

}  // namespace
