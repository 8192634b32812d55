// Least-squares solutions of m by n problems of full rank.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "xel/f04.h"

namespace {

// Times least-squares solvers on a dense m by n matrix with a right-hand side of ones. The loop in
// run copies the matrix back and refills b before each solve, because the solvers work in those
// arrays; this copying is part of the measured time.
struct Problem {
    // b has room for the longer of the right-hand side (m) and the solution (n): 100 elements for
    // a 10 by 100 problem.
    Problem(Integer m, Integer n) : m(m), n(n), original(std::size_t(m) * n), a(original.size()), b(std::max(m, n))
    {
        for (std::size_t k = 0; k < a.size(); ++k) original[k] = std::sin(0.1 * k * k);
    }
    Integer m, n, rank = 0;
    // The length 4 * n must match the one that by_need passes along.
    std::vector<double> original, a, b, work = std::vector<double>(std::size_t(4) * n);
    double sigma = 0.0;
    Boolean svd = FALSE;
};

void shortest(Problem& p)
{
    // A 10 by 100 problem goes to f04jdc; 100 by 10 and the square 500 by 500 go to f04jac.
    const auto solve = p.m < p.n ? f04jdc : f04jac;
    solve(p.m, p.n, p.a.data(), p.n, p.b.data(), 0.0, &p.sigma, &p.rank, nullptr);
}
void by_need(Problem& p)
{
    f04jgc(p.m, p.n, p.a.data(), p.n, p.b.data(), 0.0, &p.svd, &p.sigma, &p.rank, p.work.data(), 4 * p.n, nullptr);
}

void run(benchmark::State& state, void (*solve)(Problem&))
{
    Problem p(static_cast<Integer>(state.range(0)), static_cast<Integer>(state.range(1)));
    for (auto _ : state) {
        std::copy(p.original.begin(), p.original.end(), p.a.begin());
        std::fill(p.b.begin(), p.b.end(), 1.0);
        solve(p);
        benchmark::ClobberMemory();
    }
}

void tall(benchmark::internal::Benchmark* b)
{
    b->Args({100, 10})->Args({10000, 10})->Args({1000, 200})->Args({500, 500});
}

}  // namespace

BENCHMARK_CAPTURE(run, f04jgc, by_need)->Apply(tall);
BENCHMARK_CAPTURE(run, f04jac, shortest)->Apply(tall);
BENCHMARK_CAPTURE(run, f04jdc, shortest)->Args({10, 100})->Args({200, 1000});
