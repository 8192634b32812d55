// Variates against those of the standard library.
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "xel/g05.h"

namespace {

constexpr Integer length = 10000;

// An iteration is a single draw, so the cost of the call itself is included. DoNotOptimize keeps
// the unused value from being dropped.
template <class Draw>
void one_by_one(benchmark::State& state, Draw draw)
{
    for (auto _ : state) benchmark::DoNotOptimize(draw());
    state.SetItemsProcessed(state.iterations());
}

// An iteration fills the whole array, and the items count its elements, so the rates compare
// directly with those of one_by_one. The array is allocated once, before the timing.
template <class Fill>
void vector(benchmark::State& state, Fill fill)
{
    std::vector<double> x(length);
    for (auto _ : state) {
        fill(x.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * length);
}

// The closure owns both the distribution and the engine, and is mutable because drawing changes
// them. The engine has its default seed, so each new closure yields the same sequence.
template <class Distribution>
auto standard(Distribution distribution)
{
    return [distribution, engine = std::mt19937_64()]() mutable { return distribution(engine); };
}

BENCHMARK_CAPTURE(one_by_one, uniform_g05cac, g05cac);
BENCHMARK_CAPTURE(one_by_one, uniform_standard, standard(std::uniform_real_distribution<double>()));
BENCHMARK_CAPTURE(vector, uniform_g05fac, [](double* x) { g05fac(0.0, 1.0, length, x); });
// The same single calls as in uniform_g05cac, but stored in an array, which separates the gain of
// g05fac from the cost of storing.
BENCHMARK_CAPTURE(vector, uniform_loop_over_g05cac, [](double* x) {
    for (Integer i = 0; i < length; ++i) x[i] = g05cac();
});

BENCHMARK_CAPTURE(one_by_one, normal_g05ddc, [] { return g05ddc(0.0, 1.0); });
BENCHMARK_CAPTURE(vector, normal_g05fdc, [](double* x) { g05fdc(0.0, 1.0, length, x); });
// draw keeps its state from one fill to the next, so the inner lambda has to be mutable as well.
BENCHMARK_CAPTURE(vector, normal_standard, [draw = standard(std::normal_distribution<double>())](double* x) mutable {
    for (Integer i = 0; i < length; ++i) x[i] = draw();
});

BENCHMARK_CAPTURE(vector, gamma_g05ffc, [](double* x) { g05ffc(2.5, 1.0, length, x, nullptr); });
BENCHMARK_CAPTURE(vector, beta_g05fec, [](double* x) { g05fec(2.5, 1.5, length, x, nullptr); });
// The lambda supplies the place for flag, since one_by_one calls draw without arguments.
BENCHMARK_CAPTURE(one_by_one, poisson_g05drc, [] {
    Integer flag;
    return g05drc(100.0, &flag);
});
BENCHMARK_CAPTURE(one_by_one, poisson_standard, standard(std::poisson_distribution<int>(100.0)));

}  // namespace
