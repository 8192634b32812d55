// Singular value decompositions beside the matrix product of the same order, by which their speed is judged.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "xel/f02.h"
#include "xel/f06.h"

namespace {

// Times singular value decompositions of real and complex matrices, with and without vectors, next
// to a matrix product. A Problem holds the matrix, an untouched original and room for the results.
// The wrappers run_real and run_complex choose the element type and pass a solver to run, which
// copies the original back before each solve, within the timed loop.
template <class T>
struct Problem {
    Problem(Integer m, Integer n)
        : m(m), n(n), a(std::size_t(m) * n), original(a.size()), pt(std::size_t(n) * n), values(n), e(n)
    {
        // Writes the first double of the element. For Complex that is the real part, and the
        // imaginary part stays zero, so both types get the same numbers: sin(98 + 1) for k = 14.
        for (std::size_t k = 0; k < a.size(); ++k) reinterpret_cast<double&>(original[k]) = std::sin(k * 7.0 + k % 13);
    }
    Integer m, n, iter = 0, failinfo = 0;
    std::vector<T> a, original, pt;
    std::vector<double> values, e;
};

void product(Problem<double>& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.original.data(), p.n, p.original.data(), p.n, 0.0,
           p.pt.data(), p.n);
}
// As a template parameter the flag leaves a plain function of one Problem, which is the form that
// run takes.
template <bool vectors>
void general(Problem<double>& p)
{
    f02wec(p.m, p.n, p.a.data(), p.n, 0, nullptr, 0, vectors, nullptr, 0, p.values.data(), vectors, p.pt.data(), p.n,
           &p.iter, p.e.data(), &p.failinfo, nullptr);
}
template <bool vectors>
void general_complex(Problem<Complex>& p)
{
    f02xec(p.m, p.n, p.a.data(), p.n, 0, nullptr, 0, vectors, nullptr, 0, p.values.data(), vectors, p.pt.data(), p.n,
           &p.iter, p.e.data(), &p.failinfo, nullptr);
}
void triangular(Problem<double>& p)
{
    // Treats a as a triangular matrix of order n, so it is registered with square sizes.
    f02wuc(p.n, p.a.data(), p.n, 0, nullptr, 0, true, p.pt.data(), p.n, p.values.data(), true, &p.iter, p.e.data(),
           &p.failinfo, nullptr);
}
void by_rotations(Problem<double>& p)
{
    f02swc(p.n, p.a.data(), p.n, p.values.data(), p.e.data(), 0, nullptr, 0, true, p.pt.data(), p.n, nullptr);
    // Works on what f02swc left in a, so it has to come second.
    f02sxc(p.n, p.a.data(), p.n, 0, nullptr, 0, nullptr);
}

template <class T>
void run(benchmark::State& state, void (*solve)(Problem<T>&))
{
    Problem<T> p(static_cast<Integer>(state.range(0)), static_cast<Integer>(state.range(1)));
    for (auto _ : state) {
        std::copy(p.original.begin(), p.original.end(), p.a.begin());
        solve(p);
        benchmark::ClobberMemory();
    }
}

// Fixes T, so that BENCHMARK_CAPTURE gets an ordinary function and the solver's address has a
// definite type.
void run_real(benchmark::State& state, void (*solve)(Problem<double>&)) { run(state, solve); }
void run_complex(benchmark::State& state, void (*solve)(Problem<Complex>&)) { run(state, solve); }

void square(benchmark::internal::Benchmark* b)
{
    for (const int n : {5, 50, 500}) b->Args({n, n});
    b->Unit(benchmark::kMicrosecond);
}
void all(benchmark::internal::Benchmark* b)
{
    // Adds a tall matrix of a million elements to the square ones. It suits solvers that are given
    // both m and n; those that pass only n would work on a 10 by 10 part.
    square(b);
    b->Args({100000, 10});
}

}  // namespace

BENCHMARK_CAPTURE(run_real, product, product)->Apply(square);
BENCHMARK_CAPTURE(run_real, f02wec_values, general<false>)->Apply(all);
BENCHMARK_CAPTURE(run_real, f02wec_vectors, general<true>)->Apply(all);
BENCHMARK_CAPTURE(run_complex, f02xec_values, general_complex<false>)->Apply(square);
BENCHMARK_CAPTURE(run_complex, f02xec_vectors, general_complex<true>)->Apply(square);
BENCHMARK_CAPTURE(run_real, f02wuc_vectors, triangular)->Apply(square);
BENCHMARK_CAPTURE(run_real, f02swc_f02sxc, by_rotations)->Apply(square);
