// Vector kernels, mostly at the lengths that callers use: what a call costs beside the same sum written out in place.
#include <benchmark/benchmark.h>

#include <vector>

#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

namespace {

struct Vectors {
    explicit Vectors(const benchmark::State& state)
        : n(static_cast<Integer>(state.range(0))), x(state.range(0), 1.25), y(state.range(0), 0.75)
    {
        for (Integer k = 0; k < n; ++k) x[k] -= 0.01 * (k * 37 % 101);
    }
    Integer n;
    std::vector<double> x, y;
};

// Runs call(n, x, y) on vectors whose length and contents the compiler can't foresee.
template <class Call>
void run(benchmark::State& state, Call call)
{
    Vectors v(state);
    for (auto _ : state) {
        benchmark::DoNotOptimize(v.n);
        benchmark::DoNotOptimize(call(v.n, v.x.data(), v.y.data()));
        benchmark::ClobberMemory();
    }
}

void sizes(benchmark::internal::Benchmark* b) { b->Arg(4)->Arg(20)->Arg(1000); }

}  // namespace

#define VECTOR_BENCH(name, ...)                                                                   \
    void name(benchmark::State& state)                                                            \
    {                                                                                             \
        run(state, [](Integer n, double* x, [[maybe_unused]] double* y) { return __VA_ARGS__; }); \
    }                                                                                             \
    BENCHMARK(name)->Apply(sizes)

VECTOR_BENCH(f06eac_call, f06eac(n, x, 1, y, 1));
VECTOR_BENCH(f06eac_strided, f06eac(n, x, -1, y, 1));
VECTOR_BENCH(dot_in_place, xel::dot(n, x, y));
VECTOR_BENCH(f06ecc_call, (f06ecc(n, 0.5, x, 1, y, 1), n));
VECTOR_BENCH(axpy_in_place, (xel::axpy(n, 0.5, x, y), n));
VECTOR_BENCH(f06edc_call, (f06edc(n, -1.0, x, 1), n));
VECTOR_BENCH(scale_in_place, (xel::scale(n, -1.0, x), n));
VECTOR_BENCH(f06ejc_call, f06ejc(n, x, 1));
VECTOR_BENCH(norm_in_place, xel::norm(n, x));
