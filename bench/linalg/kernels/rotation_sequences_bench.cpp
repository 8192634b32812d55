// A sequence of rotations on a square matrix, as the eigenvalue codes apply it to their vectors, beside the plain loops
// of its definition. Items are elements.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "xel/f06.h"

namespace {

using Kernel = void (*)(Integer n, const double* c, const double* s, double* a);

// Rotates rows k and k + 1 for rising k, one column at a time. x carries the element of row k + 1
// on to the next rotation, so each element is loaded and stored once. With every c = 0 and s = 1,
// a column 1, 2, 3 becomes 2, 3, 1.
void rows_plain(Integer n, const double* c, const double* s, double* a)
{
    for (Integer j = 0; j < n; ++j) {
        double x = a[j];
        for (Integer k = 0; k + 1 < n; ++k) {
            const double y = a[(k + 1) * std::size_t(n) + j];
            a[k * std::size_t(n) + j] = c[k] * x + s[k] * y;
            x = c[k] * y - s[k] * x;
        }
        a[(n - 1) * std::size_t(n) + j] = x;
    }
}

// Rotation k must be complete in a row before k + 1 starts there, as they share column k + 1. The
// old row[k] is saved because the second assignment still needs it.
void columns_plain(Integer n, const double* c, const double* s, double* a)
{
    for (Integer k = 0; k + 1 < n; ++k)
        for (Integer i = 0; i < n; ++i) {
            double* const row = a + i * std::size_t(n);
            const double x = row[k];
            row[k] = c[k] * x + s[k] * row[k + 1];
            row[k + 1] = c[k] * row[k + 1] - s[k] * x;
        }
}

// Side and pivot are template arguments, so that each choice is a plain function that fits Kernel.
template <SideOption side, PivotOption pivot>
void kernel(Integer n, const double* c, const double* s, double* a)
{
    f06qxc(side, pivot, ForwardSequence, n, n, 1, n, c, s, a, n);
}

void run(benchmark::State& state, Kernel rotate)
{
    const Integer n = static_cast<Integer>(state.range(0));
    std::vector<double> a(n * std::size_t(n)), c(n), s(n);
    for (std::size_t k = 0; k < a.size(); ++k) a[k] = std::sin(1.3 * k);
    // Cosine and sine of one angle give c * c + s * s = 1, so repeated rotations keep the size of
    // the matrix up to rounding. The plain loops use the first n - 1 pairs.
    for (Integer k = 0; k < n; ++k) {
        c[k] = std::cos(k);
        s[k] = std::sin(k);
    }
    for (auto _ : state) {
        rotate(n, c.data(), s.data(), a.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * a.size());
}

// At 1024 the rows lie exactly 8192 bytes apart, so the elements of a column compete for few cache
// sets on common machines; 1000 is nearly the same amount of work without that.
void sizes(benchmark::internal::Benchmark* b) { b->Arg(5)->Arg(50)->Arg(200)->Arg(1000)->Arg(1024); }

}  // namespace

BENCHMARK_CAPTURE(run, rows_plain, rows_plain)->Apply(sizes);
BENCHMARK_CAPTURE(run, rows_variable_pivot, kernel<LeftSide, VariablePivot>)->Apply(sizes);
BENCHMARK_CAPTURE(run, rows_top_pivot, kernel<LeftSide, TopPivot>)->Apply(sizes);
BENCHMARK_CAPTURE(run, columns_plain, columns_plain)->Apply(sizes);
BENCHMARK_CAPTURE(run, columns_variable_pivot, kernel<RightSide, VariablePivot>)->Apply(sizes);
BENCHMARK_CAPTURE(run, columns_top_pivot, kernel<RightSide, TopPivot>)->Apply(sizes);
