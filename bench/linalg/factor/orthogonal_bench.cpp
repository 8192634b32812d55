// QR and the reductions to condensed form against this library's own matrix product of the same order.
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "xel/f06.h"
#include "xel/internal/f08.h"

namespace {

// A symmetric matrix, restored before each run, and room for all results.
struct Problem {
    explicit Problem(const benchmark::State& state) : n(static_cast<Integer>(state.range(0)))
    {
        // The fixed seed makes the matrix of a given order the same for the four kernels.
        std::mt19937_64 bits(1);
        std::normal_distribution<double> normal;
        // Covers the lower triangle with its diagonal and mirrors it. The diagonal is not
        // enlarged, because QR and the two reductions do not need a definite matrix.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j <= i; ++j) original[i * n + j] = original[j * n + i] = normal(bits);
    }

    const Integer n;
    // These initialisers run before the constructor's body, so a is still zero until measure fills
    // it. The workspace of 33 * n is the most that a kernel asks for, in hessenberg.
    std::vector<double> original = std::vector<double>(std::size_t(n) * n), a = original, b = original,
                        tau = std::vector<double>(n), d = tau, e = tau, work = std::vector<double>(33 * n);
    Integer info = 0;
};

template <class Kernel>
void measure(benchmark::State& state, Kernel kernel)
{
    Problem p(state);
    for (auto _ : state) {
        state.PauseTiming();
        // Restored with the clock stopped, as the kernels leave their results in a.
        p.a = p.original;
        state.ResumeTiming();
        kernel(p);
    }
}

void product(Problem& p)
{
    // Reads original and its fresh copy in a, and writes to b, so neither factor changes.
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.original.data(), p.n, p.a.data(), p.n, 0.0, p.b.data(), p.n);
}
void qr(Problem& p) { f08aef(p.n, p.n, p.a.data(), p.n, p.tau.data(), p.work.data(), p.n, &p.info); }
void hessenberg(Problem& p) { f08nef(p.n, 1, p.n, p.a.data(), p.n, p.tau.data(), p.work.data(), 33 * p.n, &p.info); }
void tridiagonal(Problem& p)
{
    // Uses 32 * n of the workspace; the diagonal, the off-diagonal and the scalars of the
    // reflections go to d, e and tau.
    f08fef("L", p.n, p.a.data(), p.n, p.d.data(), p.e.data(), p.tau.data(), p.work.data(), 32 * p.n, &p.info);
}

// The four kernels share the orders 100 and 1000, so that each can be set against the product of
// the same order.
BENCHMARK_CAPTURE(measure, product, product)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, qr, qr)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, hessenberg, hessenberg)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, tridiagonal, tridiagonal)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
