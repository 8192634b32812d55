// The nonstiff methods on the published collection: the error follows the tolerance.
#include <gtest/gtest.h>

#include "ode/nonstiff_problems.hpp"
#include "support/error_record.hpp"

using xel::test::ErrorRecord;
using xel::test::Problem;
using xel::test::Reals;

namespace {

// The largest error of a component, relative where the reference z exceeds 1 in size and absolute
// below: 10.01 against 10 counts as 0.001, 0.11 against 0.1 as 0.01.
double distance(const Reals& y, const Reals& z)
{
    double largest = 0.0;
    for (std::size_t i = 0; i < y.size(); ++i)
        largest = std::max(largest, std::abs(y[i] - z[i]) / std::max(1.0, std::abs(z[i])));
    return largest;
}

Reals by_runge_kutta(const Problem& problem, const Reals& start, Xel_RK_Method pair, double tol)
{
    const Integer n = problem.size();
    Reals y(n), yp(n), largest(n);
    const Reals thresholds(n, 1.0);
    double t = 0.0;
    Xel_RK_State state;
    ErrorRecord fail;
    d02pvc(n, 0.0, start.data(), 20.0, tol, thresholds.data(), pair, Xel_RK_range, Xel_ErrorAssess_off, 0.0, &state,
           &fail);
    // A call that ends with XW_RK_TOO_MANY is repeated with the same t, y and state, until 20 is
    // reached or another code comes back.
    do {
        d02pcc(n, problem.slopes, 20.0, &t, y.data(), yp.data(), largest.data(), &state, nullptr, &fail);
    } while (fail.code == XW_RK_TOO_MANY);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    d02ppc(&state);
    return y;
}

Reals by_adams(const Problem& problem, double tol)
{
    Reals y = problem.start;
    double t = 0.0;
    ErrorRecord fail;
    d02cjc(problem.size(), problem.slopes, &t, y.data(), 20.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return y;
}

// How much a small error at the start has grown at the end.
double growth_of_errors(const Problem& problem)
{
    double largest = 1.0;
    for (std::size_t i = 0; i < problem.start.size(); ++i) {
        Reals start = problem.start;
        // Scaled as distance scales, so that dividing by 1e-6 gives a ratio. A component of 30 is
        // moved by 3e-5, one of 0 by 1e-6.
        const double change = 1e-6 * std::max(1.0, std::abs(start[i]));
        start[i] += change;
        largest = std::max(largest, distance(by_runge_kutta(problem, start, Xel_RK_7_8, 1e-11), problem.end) / 1e-6);
    }
    return largest;
}

TEST(NonstiffCollection, ErrorFollowsTolerance)
{
    for (const Problem& problem : xel::test::nonstiff_problems()) {
        const double growth = growth_of_errors(problem);
        // From 1e-3 down to 1e-10. The limit lies between two powers of ten, so rounding in the
        // products can't add or drop a turn.
        for (double tol = 1e-3; tol > 0.5e-10; tol *= 0.1) {
            SCOPED_TRACE(std::string(problem.name) + ", " + std::to_string(std::log10(tol)));
            // The growth is at least 1, so damped problems are allowed 50 times the tolerance, and
            // sensitive ones more in proportion.
            const double most = 50.0 * growth * tol;
            EXPECT_LE(distance(by_adams(problem, tol), problem.end), most);
            for (const Xel_RK_Method pair : {Xel_RK_2_3, Xel_RK_4_5, Xel_RK_7_8}) {
                if (pair == Xel_RK_2_3 && tol < 0.5e-7) continue;  // takes its time
                EXPECT_LE(distance(by_runge_kutta(problem, problem.start, pair, tol), problem.end), most) << pair;
            }
        }
    }
}

}  // namespace
