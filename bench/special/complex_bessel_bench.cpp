// Bessel functions of complex argument, one row for each method.
#include <benchmark/benchmark.h>

#include "xel/internal/s17.h"
#include "xel/internal/s18.h"

namespace {

using Worker = void (*)(double, Complex, Integer, const char*, Complex*, Integer*, Integer*, Integer);

void sequence(benchmark::State& state, Worker worker, double order, Complex z, Integer n)
{
    Complex y[100];
    Integer zeros, ifail;
    for (auto _ : state) {
        ifail = 1;
        worker(order, z, n, "S", y, &zeros, &ifail, 1);
        benchmark::DoNotOptimize(y);
    }
}

void airy(benchmark::State& state, Complex z)
{
    Complex value;
    Integer zeros, ifail;
    for (auto _ : state) {
        ifail = 1;
        s17dgf_f("F", z, "U", &value, &zeros, &ifail, 1, 1);
        benchmark::DoNotOptimize(value);
    }
}

}  // namespace

BENCHMARK_CAPTURE(sequence, i_power_series, s18def_f, 0.3, {1.0, 0.5}, 1);
BENCHMARK_CAPTURE(sequence, i_recurrence, s18def_f, 0.3, {10.0, 5.0}, 1);
BENCHMARK_CAPTURE(sequence, i_expansion, s18def_f, 0.3, {50.0, 5.0}, 1);
BENCHMARK_CAPTURE(sequence, i_wronskian, s18def_f, 20.0, {50.0, 5.0}, 1);
BENCHMARK_CAPTURE(sequence, i_debye, s18def_f, 90.0, {70.0, 9.0}, 1);
BENCHMARK_CAPTURE(sequence, i_olver, s18def_f, 90.0, {50.0, 90.0}, 1);
BENCHMARK_CAPTURE(sequence, i_hundred_orders, s18def_f, 0.0, {70.0, 9.0}, 100);
BENCHMARK_CAPTURE(sequence, k_series, s18dcf_f, 0.3, {1.0, 0.5}, 1);
BENCHMARK_CAPTURE(sequence, k_recurrence, s18dcf_f, 0.3, {10.0, 5.0}, 1);
BENCHMARK_CAPTURE(sequence, k_to_the_left, s18dcf_f, 0.3, {-10.0, 5.0}, 1);
BENCHMARK_CAPTURE(sequence, k_hundred_orders, s18dcf_f, 0.0, {9.0, 5.0}, 100);
BENCHMARK_CAPTURE(airy, series, {0.5, 0.5});
BENCHMARK_CAPTURE(airy, bessel_functions, {3.0, -4.0});
BENCHMARK_CAPTURE(airy, expansion, {-30.0, 4.0});
