// The bidiagonal singular value decomposition beside the matrix product of the same order, by which its speed is
// judged.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "xel/f02.h"
#include "xel/f06.h"

namespace {

// Times f02syc on a bidiagonal problem of order n for the values alone, with right vectors and
// with both sides, next to a matrix product. A Problem is built once per benchmark; each iteration
// calls begin to reset the two diagonals and then the chosen function, both within the timed loop.
// The arrays y and z are not reset between iterations.
struct Problem {
    explicit Problem(Integer n) : n(n), d(n), e(n), y(std::size_t(n) * n), z(y.size()), product(y.size())
    {
        for (std::size_t i = 0; i < y.size(); ++i) y[i] = z[i] = std::sin(i);
    }
    // What the reduction of a random matrix brings about.
    void begin()
    {
        for (Integer i = 0; i < n; ++i) {
            // For n = 5 and i = 0 this gives d = sqrt(5) = 2.236 and, below, e = 2 + 0.5 = 2.5.
            d[i] = std::sqrt(n - i) + 0.5 * std::sin(i * i);
            e[i] = std::sqrt(n - i - 1) + 0.5 * std::cos(i * i);
        }
    }
    Integer n;
    std::vector<double> d, e, y, z, product;
};

void multiply(Problem& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.y.data(), p.n, p.z.data(), p.n, 0.0, p.product.data(), p.n);
}
void decompose(Problem& p, Integer rows_of_y, Integer columns_of_z)
{
    Integer iter, failinfo;
    f02syc(p.n, p.d.data(), p.e.data(), 0, nullptr, 0, rows_of_y, p.y.data(), p.n, columns_of_z, p.z.data(), p.n, &iter,
           &failinfo, nullptr);
}
// Zero rows of y and zero columns of z leave just the values to compute.
void values(Problem& p) { decompose(p, 0, 0); }
void right_vectors(Problem& p) { decompose(p, 0, p.n); }
void both_vectors(Problem& p) { decompose(p, p.n, p.n); }

void run(benchmark::State& state, void (*solve)(Problem&))
{
    Problem p(static_cast<Integer>(state.range(0)));
    for (auto _ : state) {
        p.begin();
        solve(p);
        benchmark::ClobberMemory();
    }
}

void sizes(benchmark::internal::Benchmark* b) { b->Arg(5)->Arg(50)->Arg(500)->Unit(benchmark::kMicrosecond); }

}  // namespace

BENCHMARK_CAPTURE(run, product, multiply)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02syc_values, values)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02syc_right, right_vectors)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02syc_both, both_vectors)->Apply(sizes);
