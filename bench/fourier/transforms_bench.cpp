// Rates of the transforms, counted as 5 n log2 n operations for a complex sequence, whatever is transformed: so a real
// transform that costs half as much shows twice the rate. The matrix product is there for comparison: it needs
// linalg/kernels.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "xel/c06.h"
#include "xel/f06.h"

namespace {

// Times transforms of one sequence and of m sequences at once, and the building of the
// trigonometric table that the latter read. The benchmarks take n, and m where there are rows,
// from the state's ranges, fill their arrays with a sine wave before the timed loop and do not
// refill them inside it. After the loop the transforms hand their size to one helper, which turns
// the iteration count into a rate.
void count(benchmark::State& state, std::int64_t m, std::int64_t n)
{
    // Starting from 5.0 keeps the product in floating point, so n times m cannot overflow. For n =
    // 1024 and m = 1 this is 5 * 1024 * 10 = 51200 operations per iteration.
    const double operations = 5.0 * n * std::log2(n) * m;
    // kIsRate divides by the measured time. The iteration count is complete only after the timed
    // loop, so callers must call this last.
    state.counters["flops"] = benchmark::Counter(operations * state.iterations(), benchmark::Counter::kIsRate);
}

std::vector<double> wave(std::int64_t length)
{
    std::vector<double> values(length);
    for (std::int64_t i = 0; i < length; ++i) values[i] = std::sin(0.7 * static_cast<double>(i));
    return values;
}

void matrix_product(benchmark::State& state)
{
    const Integer n = 500;
    const std::vector<double> a = wave(n * n), b = a;
    std::vector<double> c(n * n);
    for (auto _ : state) f06yac(NoTranspose, NoTranspose, n, n, n, 1.0, a.data(), n, b.data(), n, 0.0, c.data(), n);
    // One multiplication and one addition per inner step: 2 * 500^3 = 250 million per product.
    state.counters["flops"] = benchmark::Counter(2.0 * n * n * n * state.iterations(), benchmark::Counter::kIsRate);
}

void one_complex(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    std::vector<double> x = wave(n), y = wave(n);
    for (auto _ : state) c06ecc(n, x.data(), y.data(), nullptr);
    count(state, 1, n);
}

// The routine is a template argument, so one body serves any function that takes (n, x, fail).
template <auto Transform>
void one_real(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    std::vector<double> x = wave(n);
    for (auto _ : state) Transform(n, x.data(), nullptr);
    count(state, 1, n);
}

void many_complex(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0)), m = static_cast<Integer>(state.range(1));
    // Widening m first takes the product m * n in 64 bits. The table has two doubles per point.
    std::vector<double> x = wave(std::int64_t{m} * n), y = x, trig(2 * n);
    // Filled before the loop, so the rate leaves out the cost of the table.
    c06gzc(n, trig.data(), nullptr);
    for (auto _ : state) c06frc(m, n, x.data(), y.data(), trig.data(), nullptr);
    count(state, m, n);
}

template <auto Transform>
void many_real(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0)), m = static_cast<Integer>(state.range(1));
    std::vector<double> x = wave(std::int64_t{m} * n), trig(2 * n);
    c06gzc(n, trig.data(), nullptr);
    for (auto _ : state) Transform(m, n, x.data(), trig.data(), nullptr);
    count(state, m, n);
}

void table(benchmark::State& state)
{
    const Integer n = static_cast<Integer>(state.range(0));
    std::vector<double> trig(2 * n);
    for (auto _ : state) c06gzc(n, trig.data(), nullptr);
}

void lengths(benchmark::internal::Benchmark* benchmark)
{
    // Three powers of two, then 59049 = 3^10 and 1000000 = 2^6 * 5^6, so that radices other than 2
    // are timed too.
    for (const int n : {1 << 10, 1 << 16, 1 << 20, 59049, 1000000}) benchmark->Arg(n);
}
void lengths_and_rows(benchmark::internal::Benchmark* benchmark)
{
    // The length goes first because the benchmarks read n from range(0) and m from range(1).
    for (const int n : {1 << 10, 1 << 16, 1 << 20, 59049, 1000000})
        for (const int m : {1, 64}) benchmark->Args({n, m});
}

}  // namespace

BENCHMARK(matrix_product);
BENCHMARK(one_complex)->Apply(lengths);
BENCHMARK(one_real<c06eac>)->Apply(lengths);
BENCHMARK(one_real<c06ebc>)->Apply(lengths);
// 1000003 is prime, so this length cannot be split into smaller factors.
BENCHMARK(many_complex)->Apply(lengths_and_rows)->Args({1000003, 1});
BENCHMARK(many_real<c06fpc>)->Apply(lengths_and_rows);
BENCHMARK(many_real<c06fqc>)->Apply(lengths_and_rows);
BENCHMARK(table)->Arg(1 << 20);
