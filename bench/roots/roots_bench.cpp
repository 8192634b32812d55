// Zeros of polynomials, where the library does all the work; and the solvers of equations, where the number of calls of
// the caller's function counts as well.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "xel/c02.h"
#include "xel/c05.h"

namespace {

void real_polynomial(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    // The fixed seed gives the same polynomial for a degree in each run, so that times can be
    // compared.
    std::mt19937_64 generator(1);
    std::normal_distribution<double> normal;
    // Degree n has n + 1 coefficients; the n zeros take two doubles each, for real and imaginary
    // part.
    std::vector<double> a(n + 1), zeros(2 * n);
    std::generate(a.begin(), a.end(), [&] { return normal(generator); });
    XelError fail{};
    for (auto _ : state) c02agc(n, a.data(), TRUE, zeros.data(), &fail);
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
}
BENCHMARK(real_polynomial)->Arg(3)->Arg(10)->Arg(50)->Arg(200)->Arg(1000)->Unit(benchmark::kMicrosecond);

void complex_polynomial(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    std::mt19937_64 generator(1);
    std::normal_distribution<double> normal;
    std::vector<Complex> a(n + 1), zeros(n);
    // The braces fix the order of the two draws, real part first, which keeps the polynomial the
    // same under any compiler.
    std::generate(a.begin(), a.end(), [&] { return Complex{normal(generator), normal(generator)}; });
    XelError fail{};
    for (auto _ : state) c02afc(n, a.data(), TRUE, zeros.data(), &fail);
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
}
BENCHMARK(complex_polynomial)->Arg(3)->Arg(10)->Arg(50)->Arg(200)->Arg(1000)->Unit(benchmark::kMicrosecond);

// The functions given to the solvers are lambdas without captures, so their counter has to live
// outside them. It isn't atomic: these benchmarks must run in one thread.
std::int64_t calls;

void zero_in_interval(benchmark::State& state)
{
    // The library may run this function several times while it looks for a number of iterations.
    // Without the reset, calls of earlier runs would enter the average, which divides by the
    // iterations of this run only.
    calls = 0;
    XelError fail{};
    double x;
    // The cubic is -1 at 2 and 16 at 3, so the interval encloses a change of sign.
    const auto cubic = [](double at) {
        ++calls;
        return (at * at - 2.0) * at - 5.0;
    };
    for (auto _ : state) c05adc(2.0, 3.0, &x, cubic, 1e-12, 0.0, &fail);
    state.counters["calls"] = benchmark::Counter(static_cast<double>(calls), benchmark::Counter::kAvgIterations);
}
BENCHMARK(zero_in_interval);

void broyden_tridiagonal(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    calls = 0;
    XelError fail{};
    std::vector<double> x(n), f(n);
    const auto equations = [](Integer size, const double* at, double* values, Integer*) {
        ++calls;
        // Each equation ties an unknown to its two neighbours, and the missing neighbours at the
        // ends count as 0. At the start, with -1 everywhere, the values are -2 for the first, -1
        // for the inner and -3 for the last equation.
        for (Integer i = 0; i < size; ++i)
            values[i] =
                (3.0 - 2.0 * at[i]) * at[i] - (i > 0 ? at[i - 1] : 0.0) - (i < size - 1 ? 2.0 * at[i + 1] : 0.0) + 1.0;
    };
    for (auto _ : state) {
        // x is start and solution in one, so it must be refilled, or later passes would begin at
        // the zero already found.
        std::fill(x.begin(), x.end(), -1.0);
        c05nbc(n, x.data(), f.data(), equations, 1e-8, &fail);
    }
    if (fail.code != XE_NOERROR) state.SkipWithError("not solved");
    state.counters["calls"] = benchmark::Counter(static_cast<double>(calls), benchmark::Counter::kAvgIterations);
}
BENCHMARK(broyden_tridiagonal)->Arg(10)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);

}  // namespace
