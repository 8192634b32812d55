// The special functions beside those of the C library, on arguments all over their range.
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>
#include <vector>

#include "xel/s14.h"
#include "xel/s15.h"
#include "xel/s17.h"
#include "xel/s18.h"
#include "xel/s19.h"
#include "xel/s20.h"
#include "xel/s21.h"

namespace {

template <class Function>
void over(benchmark::State& state, Function function, double lower, double upper)
{
    std::mt19937_64 generator(1);
    std::uniform_real_distribution<double> uniform(lower, upper);
    std::vector<double> arguments(4096);
    for (double& x : arguments) x = uniform(generator);

    for (auto _ : state)
        for (const double x : arguments) benchmark::DoNotOptimize(function(x));
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(arguments.size()));
}

template <double function(double, XelError*)>
double reported(double x)
{
    static thread_local XelError fail = XEL_ERROR_INIT;
    return function(x, &fail);
}

}  // namespace

#define BESIDE(ours, theirs, lower, upper)                                               \
    BENCHMARK_CAPTURE(                                                                   \
        over, ours from lower to upper, [](double x) { return ours(x); }, lower, upper); \
    BENCHMARK_CAPTURE(                                                                   \
        over, theirs from lower to upper, [](double x) { return std::theirs(x); }, lower, upper);
#define REPORTED_BESIDE(ours, theirs, lower, upper)                                  \
    BENCHMARK_CAPTURE(over, ours from lower to upper, reported<ours>, lower, upper); \
    BENCHMARK_CAPTURE(                                                               \
        over, theirs from lower to upper, [](double x) { return ::theirs(x); }, lower, upper);

REPORTED_BESIDE(s14aac, tgamma, 0, 8)
REPORTED_BESIDE(s14aac, tgamma, 8, 170)
REPORTED_BESIDE(s14abc, lgamma, 0, 8)
REPORTED_BESIDE(s14abc, lgamma, 8, 1000)
BESIDE(s15adc, erfc, -1, 1)
BESIDE(s15adc, erfc, 1, 26)
BESIDE(s15aec, erf, -1, 1)
BESIDE(s15aec, erf, 1, 6)
REPORTED_BESIDE(s17aec, j0, 0, 8)
REPORTED_BESIDE(s17aec, j0, 8, 1000)
REPORTED_BESIDE(s17afc, j1, 0, 8)
REPORTED_BESIDE(s17afc, j1, 8, 1000)
REPORTED_BESIDE(s17acc, y0, 0, 8)
REPORTED_BESIDE(s17acc, y0, 8, 1000)
REPORTED_BESIDE(s17adc, y1, 0, 8)
REPORTED_BESIDE(s17adc, y1, 8, 1000)

#define ALONE(name, lower, upper, ...) BENCHMARK_CAPTURE(over, name from lower to upper, __VA_ARGS__, lower, upper);

ALONE(s18acc, 0, 50, reported<s18acc>)
ALONE(std::cyl_bessel_k of order 0, 0, 50, [](double x) { return std::cyl_bessel_k(0.0, x); })
ALONE(s18aec, 0, 50, reported<s18aec>)
ALONE(std::cyl_bessel_i of order 0, 0, 50, [](double x) { return std::cyl_bessel_i(0.0, x); })
ALONE(s19aac, 0, 44, reported<s19aac>)
ALONE(s19acc, 0, 44, reported<s19acc>)
ALONE(s20acc, 0, 3, s20acc)
ALONE(s20acc, 3, 100, s20acc)

// The integral of the first kind up to pi/3, of the modulus.
ALONE(s21bbc, 0, 1, [](double k) { return std::sqrt(0.75) * s21bbc(0.25, 1.0 - 0.75 * k * k, 1.0, nullptr); })
ALONE(std::ellint_1, 0, 1, [](double k) { return std::ellint_1(k, 1.0471975511965976); })
ALONE(s21ccc, 0, 0.9, [](double q) { return s21ccc(3, 0.3, q, nullptr); })
