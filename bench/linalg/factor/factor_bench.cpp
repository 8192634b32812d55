// Factorisations, reductions to condensed form and eigenvalue iterations against this library's own matrix product of
// the same order.
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "xel/f06.h"
#include "xel/f07.h"
#include "xel/internal/f07.h"
#include "xel/internal/f08.h"

namespace {

// A symmetric positive-definite matrix, restored before each run, and room for all results.
struct Problem {
    explicit Problem(const benchmark::State& state) : n(static_cast<Integer>(state.range(0)))
    {
        std::mt19937_64 bits(1);
        std::normal_distribution<double> normal;
        // Each number below the diagonal is mirrored above it, which makes the matrix symmetric.
        for (std::size_t i = 0; i < order; ++i) {
            for (std::size_t j = 0; j < i; ++j) original[i * order + j] = original[j * order + i] = normal(bits);
            // Keeps the matrix positive definite, as cholesky needs: for n = 100 the random part
            // has eigenvalues up to about 20 in size, against 300 here.
            original[i * order + i] = 3.0 * n;
        }
    }

    const Integer n;
    // The same number as n in a wider type for index products; it must follow n, from which it is
    // initialised.
    const std::size_t order = n;
    // The initialisers run in this order and before the constructor's body, so a and b start as
    // zeros. The room in work covers the largest length passed on, 33 * n in hessenberg.
    std::vector<double> original = std::vector<double>(order * order), a = original, b = original,
                        tau = std::vector<double>(order), d = tau, e = tau, work = std::vector<double>(33 * order);
    Integer info = 0;
};

template <class Kernel>
void measure(benchmark::State& state, Kernel kernel)
{
    Problem p(state);
    for (auto _ : state) {
        state.PauseTiming();
        // Kernels overwrite a, so it is restored with the clock stopped.
        p.a = p.original;
        state.ResumeTiming();
        kernel(p);
        // A factorisation that stops early would look fast, so a nonzero info replaces the time
        // with an error.
        if (p.info != 0) state.SkipWithError("no result");
    }
}

void product(Problem& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.original.data(), p.n, p.a.data(), p.n, 0.0, p.b.data(), p.n);
}
void cholesky(Problem& p) { f07fdc(LowerTriangle, p.n, p.a.data(), p.n, &p.info); }
void lu(Problem& p) { f07adg(p.n, p.n, p.a.data(), p.n, p.tau.data(), &p.info); }
// Takes the same arguments as lu, so the two times can be compared directly.
void lu_by_columns(Problem& p) { f07ad0(p.n, p.n, p.a.data(), p.n, p.tau.data(), &p.info); }
void qr(Problem& p) { f08aef(p.n, p.n, p.a.data(), p.n, p.tau.data(), p.work.data(), p.n, &p.info); }
void hessenberg(Problem& p) { f08nef(p.n, 1, p.n, p.a.data(), p.n, p.tau.data(), p.work.data(), 33 * p.n, &p.info); }
void tridiagonal(Problem& p)
{
    f08fef("L", p.n, p.a.data(), p.n, p.d.data(), p.e.data(), p.tau.data(), p.work.data(), 32 * p.n, &p.info);
}
// Of the Hessenberg and of the tridiagonal part of the matrix.
void schur_form(Problem& p)
{
    // The eigenvalues go to d and e as real and imaginary parts, and the vectors start from the
    // identity in b.
    f08pef("S", "I", p.n, 1, p.n, p.a.data(), p.n, p.d.data(), p.e.data(), p.b.data(), p.n, p.work.data(), p.n,
           &p.info);
}
void tridiagonal_eigenvectors(Problem& p)
{
    // d and e are overwritten by the iteration, so they are taken from the matrix again each time.
    for (std::size_t i = 0; i < p.order; ++i) {
        p.d[i] = p.a[i * p.order + i];
        // The remainder keeps the last step inside its row: for order 100, i = 99 reads column 0.
        // That element is spare, as there are only n - 1 off-diagonal ones.
        p.e[i] = p.a[i * p.order + (i + 1) % p.order];
    }
    f08jef("I", p.n, p.d.data(), p.e.data(), p.b.data(), p.n, p.work.data(), &p.info);
}

// One name serves as both the label of the benchmark and the function it runs.
#define MEASURE(kernel) BENCHMARK_CAPTURE(measure, kernel, kernel)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)
MEASURE(product);
MEASURE(cholesky);
MEASURE(lu);
MEASURE(lu_by_columns);
MEASURE(qr);
MEASURE(hessenberg);
MEASURE(tridiagonal);
MEASURE(schur_form);
MEASURE(tridiagonal_eigenvectors);

}  // namespace
