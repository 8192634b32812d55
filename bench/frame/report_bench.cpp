// What every successful call pays for its report.
#include <benchmark/benchmark.h>

#include "xel/frame.h"

// Times p01acc alone with a success code, and an inner product of 1000 elements run once with
// FALSE and once with TRUE for its flag.
static void success_report(benchmark::State& state)
{
    XelError fail = XEL_ERROR_INIT;
    for (auto _ : state) {
        p01acc(nullptr, XE_NOERROR, "f04arc", &fail);
        benchmark::DoNotOptimize(fail);
    }
}
BENCHMARK(success_report);

// Two vectors of 1000, a step of 1.
static void inner_product(benchmark::State& state)
{
    static double a[1000], b[1000];
    // b cycles through -3 to 3, so terms of both signs are added up.
    for (int i = 0; i < 1000; ++i) a[i] = 1.0 / (i + 1), b[i] = i % 7 - 3.0;
    XelError fail = XEL_ERROR_INIT;
    double d1, d2;
    for (auto _ : state) {
        x03aac(a, 1000, b, 1000, 1000, 1, 1, 0.0, 0.0, &d1, &d2, static_cast<Boolean>(state.range(0)), &fail);
        benchmark::DoNotOptimize(d1);
    }
}
BENCHMARK(inner_product)->Arg(FALSE)->Arg(TRUE);
