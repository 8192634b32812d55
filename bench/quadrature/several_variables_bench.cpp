// What integration in several variables costs for each evaluation of an integrand that costs next to nothing.
#include <benchmark/benchmark.h>

#include "xel/frame.h"
#include "xel/internal/d01.h"

namespace {

// The unit cube in four dimensions; cubature uses only the first two entries of each array.
constexpr double lower[4] = {}, upper[4] = {1, 1, 1, 1};

// Steps from 0 to 1 across the line x[0] + x[1] = 1, which runs slantwise through the boxes, so
// smooth rules converge slowly.
double jump(Integer, const double x[]) { return x[0] + x[1] > 1 ? 1.0 : 0.0; }

// The time for a point hardly grows with their number.
void cubature(benchmark::State& state)
{
    const auto maxpts = static_cast<Integer>(state.range(0));
    XelError fail{};
    for (auto _ : state) {
        Integer points = 0;
        double finval, acc;
        d01fcc(2, jump, lower, upper, &points, maxpts, 1e-12, &finval, &acc, &fail);
        benchmark::DoNotOptimize(finval);
    }
    // Counts the limit, not the points reported, so the rate is right only while a call uses up
    // its allowance. A smoother integrand or a looser tolerance than 1e-12 could end the call
    // early.
    state.SetItemsProcessed(state.iterations() * maxpts);
}

void monte_carlo(benchmark::State& state)
{
    constexpr Integer maxcls = 1000000;
    XelError fail{};
    for (auto _ : state) {
        Integer points = 0;
        double finest, acc;
        // Starts as null in each pass, and the block that the call leaves in it is released before
        // the pass ends.
        Xel_MC_Work work = nullptr;
        d01gbc(4, jump, Xel_ManyIterations, Xel_Cold, lower, upper, &points, maxcls, 0.0, &finest, &acc, &work, &fail);
        void* block = work;
        x04bdc(&block);
    }
    state.SetItemsProcessed(state.iterations() * maxcls);
}

void between_curves(benchmark::State& state)
{
    double ans;
    Integer points = 0;
    for (auto _ : state) {
        // Set again in each pass because the call receives its address.
        Integer ifail = 1;
        d01daf_f(
            0, 1, [](double) { return 0.0; }, [](double y) { return y; }, [](double x, double y) { return x * y; }, -1,
            &ans, &points, &ifail);
    }
    // points comes from the last pass and stands for all of them, as every pass integrates the
    // same function: x * y over 0 < x < y < 1, which gives 1/8.
    state.SetItemsProcessed(state.iterations() * points);
}

BENCHMARK(cubature)->RangeMultiplier(10)->Range(100000, 10000000);
BENCHMARK(monte_carlo);
BENCHMARK(between_curves);

}  // namespace
