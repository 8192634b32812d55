// What an integration costs beside the evaluations of its integrand, which are next to nothing here.
#include <benchmark/benchmark.h>

#include <cmath>

#include "xel/d01.h"
#include "xel/frame.h"

namespace {

// Grows without bound towards 0, yet its integral from 0 to 1 is finite, namely 2.
double root(double x) { return 1.0 / std::sqrt(x); }

template <class Integrate>
void run(benchmark::State& state, Integrate integrate)
{
    double result, abserr;
    Xel_Quad_Progress qp;
    XelError fail{};
    std::int64_t evaluations = 0;
    for (auto _ : state) {
        integrate(&result, &abserr, &qp, &fail);
        // The count is added up over all passes, so that the items per second are evaluations per
        // second.
        evaluations += qp.fun_count;
        // Each integration hands out four arrays through qp. They have to be released before the
        // next pass overwrites the pointers.
        for (void* block : {qp.sub_int_beg_pts, qp.sub_int_end_pts, qp.sub_int_result, qp.sub_int_error})
            x04bdc(&block);
    }
    state.SetItemsProcessed(evaluations);
}

void singular(benchmark::State& state)
{
    // The generic lambda passes on the four result pointers from run, so the two integrators can
    // differ in their leading arguments.
    run(state, [](auto... to) { d01ajc(root, 0, 1, 0, 1e-9, 200, to...); });
}
void oscillating(benchmark::State& state)
{
    run(state, [](auto... to) { d01anc(root, 0, 1, 100, Xel_Cosine, 0, 1e-9, 200, to...); });
}

BENCHMARK(singular);
BENCHMARK(oscillating);

}  // namespace
