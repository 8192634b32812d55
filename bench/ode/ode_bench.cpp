// Initial values for small and large systems, where the library's own work counts as much as the caller's function.
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "xel/d02.h"

namespace {

// A string of masses between springs that stiffen, places first.
void string(Integer n, double, const double y[], double yp[], Xel_Comm*)
{
    // The first half of y holds places, the second half velocities, so n should be even and at
    // least 2. left and right are the stretches of the springs beside mass i. Both ends are fixed
    // at 0, which gives y[0] for the first spring and -y[masses - 1] for the last.
    const Integer masses = n / 2;
    double left = y[0];
    for (Integer i = 0; i < masses; ++i) {
        const double right = (i + 1 < masses ? y[i + 1] : 0.0) - y[i];
        yp[i] = y[masses + i];
        yp[masses + i] = right - left + 0.5 * (right * right * right - left * left * left);
        // The right spring of one mass is the left spring of the next, so its stretch is worked
        // out once.
        left = right;
    }
}
// Heat that spreads along a rod.
void rod(Integer n, double, const double y[], double yp[], Xel_Comm*)
{
    // This is 0.01 divided by the square of the spacing 1 / (n + 1). It grows from 102.01 at n =
    // 100 to 2510.01 at n = 500, and the system gets stiffer with it. The ends are held at 1 and
    // 0.
    const double k = 0.01 * (n + 1.0) * (n + 1.0);
    for (Integer i = 0; i < n; ++i)
        yp[i] = k * ((i > 0 ? y[i - 1] : 1.0) - 2.0 * y[i] + (i + 1 < n ? y[i + 1] : 0.0)) + 5.0 * y[i] * (1.0 - y[i]);
}

// Places follow one full sine wave, and the velocities stay zero. For n = 4 the two masses start
// at about 0.866 and -0.866.
std::vector<double> plucked(Integer n)
{
    std::vector<double> y(n);
    for (Integer i = 0; i < n / 2; ++i) y[i] = std::sin(2.0 * std::numbers::pi * (i + 1) / (n / 2 + 1));
    return y;
}

void runge_kutta(benchmark::State& state, Xel_RK_Method pair)
{
    const Integer n = static_cast<Integer>(state.range(0));
    const std::vector<double> start = plucked(n), thresholds(n, 1.0);
    std::vector<double> y(n), yp(n), largest(n);
    XelError fail{};
    for (auto _ : state) {
        // The state is declared anew in each pass, so setup, integration and the final d02ppc all
        // belong to the measured time and must keep this order. start is const and serves every
        // pass.
        Xel_RK_State rk;
        double t;
        d02pvc(n, 0.0, start.data(), 20.0, 1e-6, thresholds.data(), pair, Xel_RK_range, Xel_ErrorAssess_off, 0.0, &rk,
               &fail);
        d02pcc(n, string, 20.0, &t, y.data(), yp.data(), largest.data(), &rk, nullptr, &fail);
        d02ppc(&rk);
    }
    // Looked at once, after the loop, so that the test doesn't enter the time.
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
}
BENCHMARK_CAPTURE(runge_kutta, of_orders_4_and_5, Xel_RK_4_5)
    ->Arg(4)
    ->Arg(100)
    ->Arg(1000)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(runge_kutta, of_orders_7_and_8, Xel_RK_7_8)
    ->Arg(4)
    ->Arg(100)
    ->Arg(1000)
    ->Unit(benchmark::kMicrosecond);

void adams(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    XelError fail{};
    for (auto _ : state) {
        // The solver gets y and x by pointer and moves them on, so both must be reset in each
        // pass; making the vector is part of the time.
        std::vector<double> y = plucked(n);
        double x = 0.0;
        d02cjc(n, string, &x, y.data(), 20.0, 1e-6, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    }
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
}
BENCHMARK(adams)->Arg(4)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

void backward_differentiation(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    XelError fail{};
    for (auto _ : state) {
        // The rod starts at zero throughout, and only the end held at 1 sets it in motion.
        std::vector<double> y(n);
        double x = 0.0;
        d02ejc(n, rod, nullptr, &x, y.data(), 1.0, 1e-6, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    }
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
}
BENCHMARK(backward_differentiation)->Arg(4)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
