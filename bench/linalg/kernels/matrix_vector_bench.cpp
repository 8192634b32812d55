// Matrix-vector kernels against the plain loops of their definitions, and against a copy of the matrix.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <vector>

#include "xel/f06.h"

namespace {

// A well-conditioned matrix, so that no value leaves the range however often a kernel runs.
struct Operands {
    // n is declared before the vectors and so is set before their sizes are worked out from it. y
    // starts at zero.
    explicit Operands(Integer order) : n(order), a(n * n), x(n), y(n)
    {
        // x repeats 1, 2, 3, so none of its elements is zero and the tests for zero in the plain
        // loops don't shorten the products. Off the diagonal a is at most 0.5 / n in size and is
        // sometimes exactly zero, as at i = 1, j = 3, where 16 % 11 - 5 = 0.
        for (Integer i = 0; i < n; ++i) {
            x[i] = 1.0 + i % 3;
            for (Integer j = 0; j < n; ++j) a[i * n + j] = i == j ? 1.0 : ((i * 7 + j * 3) % 11 - 5.0) / (10.0 * n);
        }
    }
    std::ptrdiff_t n;
    std::vector<double> a, x, y;
};

// The plain loops, as a compiler meets them: it can't know that the arrays are apart.
void plain_product(std::ptrdiff_t n, const double* a, const double* x, double* y)
{
    // The factor 1e-9 keeps y small, although each iteration adds the product to it once more.
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double sum = 0.0;
        for (std::ptrdiff_t j = 0; j < n; ++j) sum += a[i * n + j] * x[j];
        y[i] += 1e-9 * sum;
    }
}
// Goes through the transposed matrix by rows as well: row i, scaled by x[i], is added to the whole
// of y. A walk down the columns would step n elements at a time.
void plain_transposed_product(std::ptrdiff_t n, const double* a, const double* x, double* y)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (x[i] == 0.0) continue;
        const double multiplier = 1e-9 * x[i];
        for (std::ptrdiff_t j = 0; j < n; ++j) y[j] += multiplier * a[i * n + j];
    }
}
// Reads the lower triangle only. An element a[i, j] with j < i serves twice, for y[j] with x[i]
// and for y[i] with x[j]; the diagonal is added once, after the inner loop.
void plain_symmetric_product(std::ptrdiff_t n, const double* a, const double* x, double* y)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double multiplier = 1e-9 * x[i];
        double sum = 0.0;
        for (std::ptrdiff_t j = 0; j < i; ++j) {
            y[j] += multiplier * a[i * n + j];
            sum += a[i * n + j] * x[j];
        }
        y[i] = y[i] + multiplier * a[i * n + i] + 1e-9 * sum;
    }
}
// Forward substitution in place: x comes in as the right-hand side and goes out as the solution,
// so x[j] is already solved for j < i. The unnamed vector isn't read.
void plain_lower_solve(std::ptrdiff_t n, const double* a, const double*, double* x)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double rest = x[i];
        for (std::ptrdiff_t j = 0; j < i; ++j) rest -= a[i * n + j] * x[j];
        x[i] = rest / a[i * n + i];
    }
}
// Runs from the last unknown to the first, as each one needs those after it.
void plain_upper_solve(std::ptrdiff_t n, const double* a, const double*, double* x)
{
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        double rest = x[i];
        for (std::ptrdiff_t j = i + 1; j < n; ++j) rest -= a[i * n + j] * x[j];
        x[i] = rest / a[i * n + i];
    }
}
// Solves with the transposed upper triangle. As soon as x[i] is final, its share is taken from the
// later unknowns, which reads row i of a and not a column.
void plain_transposed_solve(std::ptrdiff_t n, const double* a, const double*, double* x)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        x[i] /= a[i * n + i];
        if (x[i] == 0.0) continue;
        for (std::ptrdiff_t j = i + 1; j < n; ++j) x[j] -= a[i * n + j] * x[i];
    }
}
// Adds a multiple of y to each row of a. As measured below, y is zero and stays so, which leaves
// the values of a as they were while the additions are still carried out.
void plain_update(std::ptrdiff_t n, const double* x, const double* y, double* a)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (x[i] == 0.0) continue;
        const double multiplier = 1e-9 * x[i];
        for (std::ptrdiff_t j = 0; j < n; ++j) a[i * n + j] += multiplier * y[j];
    }
}

// One set of operands serves all iterations of a run, so whatever a kernel overwrites is the input
// of the next iteration. The setup lies outside the timed loop.
template <class Run>
void measure(benchmark::State& state, Run run)
{
    Operands o(static_cast<Integer>(state.range(0)));
    for (auto _ : state) {
        run(static_cast<Integer>(o.n), o.a.data(), o.x.data(), o.y.data());
        benchmark::ClobberMemory();
    }
    // Counts the whole matrix at 8 bytes an element, whichever part of it the kernel reads: 320000
    // bytes an iteration for n = 200.
    state.SetBytesProcessed(state.iterations() * o.n * o.n * 8);
}

// The call comes as variable arguments because its commas would otherwise split it. It becomes the
// body of a lambda that names n, a, x and y, so those names are fixed; y may go unused, as in the
// solves. The matrices take from 128 bytes at n = 4 to 32 million at n = 2000.
#define MEASURE(name, ...)                                                                                             \
    BENCHMARK_CAPTURE(measure, name, [](Integer n, double* a, double* x, [[maybe_unused]] double* y) { __VA_ARGS__; }) \
        ->Arg(4)                                                                                                       \
        ->Arg(20)                                                                                                      \
        ->Arg(200)                                                                                                     \
        ->Arg(2000)

MEASURE(product_by_f06pac, f06pac(NoTranspose, n, n, 1e-9, a, n, x, 1, 1.0, y, 1));
MEASURE(product_by_plain_loops, plain_product(n, a, x, y));
MEASURE(transposed_product_by_f06pac, f06pac(Transpose, n, n, 1e-9, a, n, x, 1, 1.0, y, 1));
MEASURE(transposed_product_by_plain_loops, plain_transposed_product(n, a, x, y));
MEASURE(update_by_f06pmc, f06pmc(n, n, 1e-9, x, 1, y, 1, a, n));
MEASURE(update_by_plain_loops, plain_update(n, x, y, a));
// The rest meets half of the matrix.
MEASURE(symmetric_product_by_f06pcc, f06pcc(LowerTriangle, n, 1e-9, a, n, x, 1, 1.0, y, 1));
MEASURE(symmetric_product_by_plain_loops, plain_symmetric_product(n, a, x, y));
MEASURE(lower_solve_by_f06pjc, f06pjc(LowerTriangle, NoTranspose, NotUnitTriangular, n, a, n, x, 1));
// The solves hand over y only to fill the place that isn't read; x is both input and output.
MEASURE(lower_solve_by_plain_loops, plain_lower_solve(n, a, y, x));
MEASURE(upper_solve_by_f06pjc, f06pjc(UpperTriangle, NoTranspose, NotUnitTriangular, n, a, n, x, 1));
MEASURE(upper_solve_by_plain_loops, plain_upper_solve(n, a, y, x));
MEASURE(transposed_solve_by_f06pjc, f06pjc(UpperTriangle, Transpose, NotUnitTriangular, n, a, n, x, 1));
MEASURE(transposed_solve_by_plain_loops, plain_transposed_solve(n, a, y, x));

// Gives the speed of merely moving the matrix as a measure for the rates above. The target is
// allocated and filled with zeros before the timing starts.
void copy(benchmark::State& state)
{
    const Operands o(static_cast<Integer>(state.range(0)));
    std::vector<double> copy(o.a.size());
    for (auto _ : state) {
        std::copy(o.a.begin(), o.a.end(), copy.begin());
        benchmark::ClobberMemory();
    }
    // The same count as in measure, so that the rates can be compared: each element counts once,
    // though it is both read and written.
    state.SetBytesProcessed(state.iterations() * o.n * o.n * 8);
}
BENCHMARK(copy)->Arg(200)->Arg(2000);

}  // namespace
