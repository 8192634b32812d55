// Orthogonal factorisations and inverses beside the matrix product of the same order.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "xel/f01.h"
#include "xel/f06.h"
#include "xel/internal/f01.h"

namespace {

// A random matrix and what its factorisations need; a call may overwrite work.
struct Problem {
    // Both are read from the state, so sizes are registered as pairs. They come first because the
    // lengths of the arrays depend on them.
    Integer m, n;
    std::vector<double> a, work, scalars, other;
    XelError fail = XEL_ERROR_INIT;

    explicit Problem(const benchmark::State& state)
        : m(state.range(0)), n(state.range(1)), a(std::size_t(m) * n), scalars(2 * std::max(m, n)), other(a.size())
    {
        std::mt19937_64 bits(1);
        std::normal_distribution<double> normal;
        for (double& x : a) x = normal(bits);
        // Gives work its full size, which the copying in run relies on.
        work = a;
    }
};

// The matrix is copied anew each time, which takes next to nothing beside the rest.
template <class Call>
void run(benchmark::State& state, Call call)
{
    Problem p(state);
    for (auto _ : state) {
        std::copy(p.a.begin(), p.a.end(), p.work.begin());
        call(p);
    }
}

void product(benchmark::State& state)
{
    run(state, [](Problem& p) {
        // work serves as the n by n second factor, which it can hold as long as m is not less than
        // n.
        f06yac(NoTranspose, NoTranspose, p.m, p.n, p.n, 1.0, p.a.data(), p.n, p.work.data(), p.n, 0.0, p.other.data(),
               p.n);
    });
}
void f01qcc_factorises(benchmark::State& state)
{
    run(state, [](Problem& p) { f01qcc(p.m, p.n, p.work.data(), p.n, p.scalars.data(), &p.fail); });
}
void f01qfc_factorises(benchmark::State& state)
{
    // Made outside the lambda, so that their allocation is not timed; their length follows the
    // number of columns.
    std::vector<Integer> perm(state.range(1));
    std::vector<double> norms(2 * state.range(1));
    run(state, [&](Problem& p) {
        Integer ifail;
        f01qfc("C", p.m, p.n, p.work.data(), p.n, p.scalars.data(), perm.data(), norms.data(), &ifail);
    });
}
void f01qac_factorises(benchmark::State& state)
{
    // Takes a and work as two separate matrices, where f01qcc gets work alone.
    run(state, [](Problem& p) { f01qac(p.m, p.n, p.a.data(), p.n, p.work.data(), p.n, p.scalars.data(), &p.fail); });
}
void f01qjc_factorises(benchmark::State& state)
{
    // The dimensions are exchanged: the same m * n elements are taken as n rows of length m. The
    // pair {20000, 20} thus becomes a wide matrix of 20 by 20000.
    run(state, [](Problem& p) { f01qjc(p.n, p.m, p.work.data(), p.m, p.scalars.data(), &p.fail); });
}
void f01qbc_factorises(benchmark::State& state)
{
    run(state, [](Problem& p) { f01qbc(p.n, p.m, p.a.data(), p.m, p.work.data(), p.m, p.scalars.data(), &p.fail); });
}
void f01aac_inverts(benchmark::State& state)
{
    // Here the order is n and the result goes to other, so the matrix has to be square.
    run(state, [](Problem& p) { f01aac(p.work.data(), p.n, p.n, p.other.data(), p.n, &p.fail); });
}
void f01lzc_reduces(benchmark::State& state)
{
    run(state, [](Problem& p) {
        // The two halves of scalars take n numbers each, which is why the array has twice the
        // larger dimension.
        f01lzc(p.n, p.a.data(), p.n, p.work.data(), p.n, FALSE, nullptr, FALSE, FALSE, nullptr, 0, 1, FALSE, nullptr, 0,
               0, p.scalars.data(), p.scalars.data() + p.n, &p.fail);
    });
}

// Works on the factorisation of the matrix.
template <class Call>
void run_on_factor(benchmark::State& state, Call call)
{
    Problem p(state);
    // Factorised once, ahead of the timed loop. From here on a holds the factorisation instead of
    // the matrix, so the calls must leave it as it is.
    f01qcc(p.m, p.n, p.a.data(), p.n, p.scalars.data(), &p.fail);
    for (auto _ : state) call(p);
}
void f01qdc_multiplies_one_column(benchmark::State& state)
{
    run_on_factor(state, [](Problem& p) {
        // One column with stride 1 uses the first m elements of other.
        f01qdc(Transpose, Xel_ElementsSeparate, p.m, p.n, p.a.data(), p.n, p.scalars.data(), 1, p.other.data(), 1,
               &p.fail);
    });
}
void f01qdc_multiplies_a_matrix(benchmark::State& state)
{
    run_on_factor(state, [](Problem& p) {
        // Here other is a full m by n matrix with stride n.
        f01qdc(Transpose, Xel_ElementsSeparate, p.m, p.n, p.a.data(), p.n, p.scalars.data(), p.n, p.other.data(), p.n,
               &p.fail);
    });
}
void f01qec_forms_q(benchmark::State& state)
{
    run_on_factor(state, [](Problem& p) {
        // Forming Q overwrites the factorisation, so it is done on a copy and a stays good for the
        // next iteration. The copy is part of the time.
        std::copy(p.a.begin(), p.a.end(), p.work.begin());
        f01qec(Xel_ElementsSeparate, p.m, p.n, p.n, p.work.data(), p.n, p.scalars.data(), &p.fail);
    });
}

void sizes(benchmark::internal::Benchmark* b)
{
    // The last pair is tall: 20000 by 20, or 400000 elements, against 250000 for 500 by 500.
    b->Unit(benchmark::kMicrosecond)->Args({10, 10})->Args({100, 100})->Args({500, 500})->Args({20000, 20});
}
// For the benchmarks that pass n as the order of a square matrix, or that are compared by such an
// order.
void square_sizes(benchmark::internal::Benchmark* b)
{
    b->Unit(benchmark::kMicrosecond)->Args({10, 10})->Args({100, 100})->Args({500, 500});
}

BENCHMARK(product)->Apply(square_sizes);
BENCHMARK(f01qcc_factorises)->Apply(sizes);
BENCHMARK(f01qdc_multiplies_one_column)->Apply(sizes);
BENCHMARK(f01qdc_multiplies_a_matrix)->Apply(sizes);
BENCHMARK(f01qec_forms_q)->Apply(sizes);
BENCHMARK(f01qfc_factorises)->Apply(sizes);
BENCHMARK(f01qjc_factorises)->Apply(sizes);
BENCHMARK(f01qac_factorises)->Apply(sizes);
BENCHMARK(f01qbc_factorises)->Apply(sizes);
BENCHMARK(f01lzc_reduces)->Apply(square_sizes);
BENCHMARK(f01aac_inverts)->Apply(square_sizes);

}  // namespace
