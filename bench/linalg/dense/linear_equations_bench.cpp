// Linear equations beside the matrix product of the same order.
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "xel/f04.h"
#include "xel/f06.h"

namespace {

// A well-conditioned matrix, definite in its upper triangle, and what the functions need. The matrix is copied anew
// each time, which takes next to nothing beside the rest.
struct Problem {
    Integer n;
    // Members are initialised in this order, and b, x and r take their length from a, so a must
    // stay ahead of them.
    std::vector<double> a, work, b, x, r, scalars;
    std::vector<Complex> complex_a, complex_work, complex_b;
    XelError fail = XEL_ERROR_INIT;

    explicit Problem(const benchmark::State& state)
        : n(state.range(0)), a(std::size_t(n) * n), b(a.size()), x(a.size()), r(a.size()), scalars(n), complex_b(n)
    {
        // The fixed seed gives each benchmark the same matrix for the same order.
        std::mt19937_64 bits(1);
        std::normal_distribution<double> normal;
        for (double& element : a) element = normal(bits);
        for (double& element : b) element = normal(bits);
        // A symmetric matrix of such normal numbers has eigenvalues up to about 2 * sqrt(n) in
        // size, some 63 for n = 1000, so adding n to the diagonal makes them positive.
        for (Integer i = 0; i < n; ++i) a[std::size_t(i) * n + i] += n;
        // Appended here because the initialiser list leaves complex_a empty; its real parts are
        // those of a.
        for (const double element : a) complex_a.push_back({element, 1.0});
        for (Integer i = 0; i < n; ++i) complex_b[i] = {b[i], 1.0};
    }
};

template <class Call>
void run(benchmark::State& state, Call call)
{
    Problem p(state);
    for (auto _ : state) {
        p.work = p.a;
        call(p);
        // Shows the library's message in place of a time, so a failed solve does not pass for a
        // fast one.
        if (p.fail.code != XE_NOERROR) state.SkipWithError(p.fail.message);
    }
}

void product(benchmark::State& state)
{
    run(state, [](Problem& p) {
        f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.a.data(), p.n, p.b.data(), p.n, 0.0, p.x.data(), p.n);
    });
}
void f04arc_solves(benchmark::State& state)
{
    run(state, [](Problem& p) { f04arc(p.n, p.work.data(), p.n, p.b.data(), p.x.data(), &p.fail); });
}
void f04aac_solves_ten_columns(benchmark::State& state)
{
    // Ten columns with a row stride of 10 take 10 * n elements of arrays that hold n * n. The
    // smallest order, 10, just fits; a smaller one would run past their end.
    run(state, [](Problem& p) { f04aac(p.work.data(), p.n, p.b.data(), 10, p.n, 10, p.x.data(), 10, &p.fail); });
}
void f04adc_solves(benchmark::State& state)
{
    run(state, [](Problem& p) {
        // run restores only the real working copy, so the complex one is restored here. This copy
        // and the allocation of x count towards the time.
        p.complex_work = p.complex_a;
        std::vector<Complex> x(p.n);
        f04adc(p.n, 1, p.complex_work.data(), p.n, p.complex_b.data(), 1, x.data(), 1, &p.fail);
    });
}
void f04aec_refines(benchmark::State& state)
{
    run(state, [&](Problem& p) {
        // Read from the second argument, so this benchmark must be registered with pairs. It may
        // not exceed n, as b, x and r hold n * n elements.
        const Integer columns = state.range(1);
        // Gets the intact matrix as well as the working copy, since refinement forms residuals
        // with the original elements.
        f04aec(p.n, columns, p.a.data(), p.n, p.b.data(), columns, p.x.data(), columns, p.work.data(), p.n, p.r.data(),
               columns, &p.fail);
    });
}
void f04asc_refines(benchmark::State& state)
{
    run(state, [](Problem& p) {
        f04asc(p.work.data(), p.n, p.b.data(), p.n, p.x.data(), p.scalars.data(), p.r.data(), &p.fail);
    });
}

void sizes(benchmark::internal::Benchmark* b) { b->Unit(benchmark::kMicrosecond)->Arg(10)->Arg(100)->Arg(1000); }

BENCHMARK(product)->Apply(sizes);
BENCHMARK(f04arc_solves)->Apply(sizes);
BENCHMARK(f04aac_solves_ten_columns)->Apply(sizes);
BENCHMARK(f04adc_solves)->Apply(sizes);
// Does not use sizes, which gives one argument where this needs the order and the number of
// columns.
BENCHMARK(f04aec_refines)
    ->Unit(benchmark::kMicrosecond)
    ->Args({10, 1})
    ->Args({100, 1})
    ->Args({1000, 1})
    ->Args({1000, 100});
BENCHMARK(f04asc_refines)->Apply(sizes);

}  // namespace
