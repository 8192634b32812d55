// Times a function that overwrites its square matrix, which it finds as it was each time. A Problem is made for an
// order and has the arrays `a` and `original`.
#pragma once

#include <benchmark/benchmark.h>

#include "xel/types.h"

template <class Problem>
void run(benchmark::State& state, void (*solve)(Problem&))
{
    Problem p(static_cast<Integer>(state.range(0)));
    for (auto _ : state) {
        p.a = p.original;
        solve(p);
        benchmark::ClobberMemory();
    }
}

inline void sizes(benchmark::internal::Benchmark* b) { b->Arg(5)->Arg(50)->Arg(500)->Unit(benchmark::kMicrosecond); }
