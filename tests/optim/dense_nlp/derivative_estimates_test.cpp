// e04xac against exact derivatives.
#include <gtest/gtest.h>

#include <cmath>

#include "xel/e04.h"

namespace {

constexpr double a = 0.5, b = 1.5, c = -0.25;

// exp(x) + x^2 y + sin(z) z + 3
void function(Integer, const double x[], double* f, double g[], Xel_Comm* comm)
{
    *f = std::exp(x[0]) + x[0] * x[0] * x[1] + std::sin(x[2]) * x[2] + 3;
    // Derivatives are written only when they are asked for; otherwise g is left alone.
    if (comm->flag == 2) {
        g[0] = std::exp(x[0]) + 2 * x[0] * x[1];
        g[1] = x[0] * x[0];
        g[2] = std::cos(x[2]) * x[2] + std::sin(x[2]);
    }
    // Counts down and asks for a stop in the call that reaches 0. A counter that starts at 0 goes
    // to -1 at once and never stops the run, so that its negative is the number of calls.
    if (comm->user_data != nullptr && --*static_cast<int*>(comm->user_data) == 0) comm->flag = -7;
}

const double exact_gradient[] = {std::exp(a) + 2 * a * b, a* a, std::cos(c) * c + std::sin(c)};
const double exact_hessian[3][3] = {
    {std::exp(a) + 2 * b, 2 * a, 0}, {2 * a, 0, 0}, {0, 0, 2 * std::cos(c) - std::sin(c) * c}};

// One run of e04xac at (a, b, c). Rows of the Hessian are 4 apart though n is 3, so that a mix-up
// of n and the row length shows: element (i, j) is at 4 i + j.
struct Estimate {
    explicit Estimate(Xel_DerivWanted wanted, int* calls_left = nullptr)
    {
        Xel_Optim_Options options;
        // Sets the defaults, so it has to come before the choices below.
        e04xxc(&options);
        options.list = FALSE;
        options.print_deriv = Xel_D_NoPrint;
        options.deriv_want = wanted;
        options.f_prec = 1e-14;
        Xel_Comm comm{};
        comm.user_data = calls_left;
        e04xac(3, x, function, &f, g, nullptr, nullptr, hessian, 4, info, &options, &comm, &fail);
        calls = options.nf;
        f_prec = options.f_prec_used;
    }
    double x[3] = {a, b, c}, f = 0, g[3] = {}, hessian[12] = {}, f_prec;
    Xel_DerivResult info[3];
    Integer calls;
    XelError fail = XEL_ERROR_INIT;
};

TEST(DerivativeEstimates, AgreeWithTheExactOnes)
{
    for (const Xel_DerivWanted wanted : {Xel_Grad_HessDiag, Xel_HessFull, Xel_Grad_HessFull}) {
        SCOPED_TRACE(wanted);
        int calls_left = 0;
        const Estimate estimate(wanted, &calls_left);
        EXPECT_EQ(estimate.calls, -calls_left);
        EXPECT_EQ(estimate.f_prec, 1e-14);
        // The function is linear in y.
        EXPECT_EQ(estimate.fail.code, XW_DERIV_INFO);
        EXPECT_EQ(estimate.info[0], Xel_Deriv_OK);
        // Moving y leaves the supplied slopes by y and z unchanged, hence constant. From values
        // alone, f is seen to change in proportion to y, hence linear.
        EXPECT_EQ(estimate.info[1], wanted == Xel_HessFull ? Xel_Fun_Constant : Xel_Fun_LinearOdd);
        EXPECT_EQ(estimate.f, std::exp(a) + a * a * b + std::sin(c) * c + 3);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(estimate.g[i], exact_gradient[i], 1e-6);
            // A diagonal alone is stored without gaps in the first n places, so it is indexed by
            // i. The full Hessian from supplied gradients needs first differences only and is held
            // to 1e-6; second differences of values lose more digits and get 1e-3.
            const bool diagonal = wanted == Xel_Grad_HessDiag;
            for (int j = diagonal ? i : 0; j < (diagonal ? i + 1 : 3); ++j)
                EXPECT_NEAR(estimate.hessian[diagonal ? i : 4 * i + j], exact_hessian[i][j],
                            wanted == Xel_HessFull ? 1e-6 : 1e-3);
        }
    }
}

// An estimate that is no number comes with a warning, whichever of the values was none.
TEST(DerivativeEstimates, WarnWhereTheFunctionIsUndefined)
{
    // Makes the call with number `at`, counted from 1, give NaN in place of its value and first
    // slope.
    struct Hole {
        int at, call = 0;
    };
    const auto with_hole = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
        auto& hole = *static_cast<Hole*>(comm->user_data);
        *f = ++hole.call == hole.at ? NAN : x[0] * x[0] * x[1] + std::exp(x[1]) + 3;
        if (comm->flag != 2) return;
        g[0] = hole.call == hole.at ? NAN : 2 * x[0] * x[1];
        g[1] = x[0] * x[0] + std::exp(x[1]);
    };
    // Each call in turn is the undefined one. Where a run needs fewer calls than the number,
    // nothing is undefined and the expectation holds anyway.
    for (const Xel_DerivWanted wanted : {Xel_Grad_HessDiag, Xel_HessFull, Xel_Grad_HessFull})
        for (int call = 1; call <= 16; ++call) {
            Xel_Optim_Options options;
            e04xxc(&options);
            options.list = FALSE;
            options.print_deriv = Xel_D_NoPrint;
            options.deriv_want = wanted;
            Hole hole{call};
            Xel_Comm comm{};
            comm.user_data = &hole;
            double x[] = {1.3, 0.4}, f, g[2], hessian[4] = {};
            Xel_DerivResult info[2];
            XelError fail = XEL_ERROR_INIT;
            e04xac(2, x, with_hole, &f, g, nullptr, nullptr, hessian, 2, info, &options, &comm, &fail);
            // One NaN makes the whole sum NaN. The Hessian starts with zeros, so places that a
            // diagonal leaves unused don't disturb it.
            const double sum = g[0] + g[1] + hessian[0] + hessian[1] + hessian[2] + hessian[3];
            EXPECT_TRUE(!std::isnan(sum) || fail.code == XW_DERIV_INFO) << wanted << " at call " << call;
        }
}

TEST(DerivativeEstimates, StopWhenTheCallerWantsTo)
{
    // An undisturbed run tells how many calls there are to stop at.
    const int calls = Estimate(Xel_Grad_HessFull).calls;
    for (int last = 1; last <= calls; ++last) {
        int left = last;
        const Estimate estimate(Xel_Grad_HessFull, &left);
        EXPECT_EQ(estimate.fail.code, XE_USER_STOP);
        EXPECT_EQ(estimate.fail.errnum, -7);
        // No further call may follow the one that asked for the stop.
        EXPECT_EQ(estimate.calls, last);
        // Variables are shifted for differences, so a stop halfway has to put them back.
        EXPECT_EQ(estimate.x[0], a);
        EXPECT_EQ(estimate.x[2], c);
    }
}

}  // namespace
