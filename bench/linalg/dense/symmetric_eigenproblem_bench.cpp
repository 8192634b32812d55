// Symmetric eigenproblems beside the matrix product of the same order, by which their speed is judged.
#include <cmath>
#include <vector>

#include "linalg/dense/square_problem.hpp"
#include "xel/f02.h"
#include "xel/f06.h"
#include "xel/internal/f02.h"

namespace {

// Times symmetric eigenproblems for values alone and with vectors, by two routes, next to a matrix
// product. The shared run copies original into a before each call, so the solvers may overwrite
// it, while product reads original directly.
struct Problem {
    explicit Problem(Integer n) : n(n), a(std::size_t(n) * n), b(a.size()), r(n), work(34 * std::size_t(n))
    {
        // Walks the lower triangle and writes each value to both halves: for i = 2 and j = 1,
        // sin(4 + 3) goes to row 2, column 1 and to row 1, column 2.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j <= i; ++j)
                a[i * std::size_t(n) + j] = a[j * std::size_t(n) + i] = std::sin(i * i + 3 * j);
        original = a;
    }
    Integer n;
    std::vector<double> a, b, r, work, original;
};

void product(Problem& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.original.data(), p.n, p.original.data(), p.n, 0.0,
           p.b.data(), p.n);
}
void values(Problem& p) { f02aac(p.n, p.a.data(), p.n, p.r.data(), nullptr); }
void vectors(Problem& p) { f02abc(p.n, p.a.data(), p.n, p.r.data(), p.b.data(), p.n, nullptr); }
void vectors_by_kernels(Problem& p)
{
    Integer info;
    // The vectors come back in a itself, not in b.
    f02faf("V", "L", p.n, p.a.data(), p.n, p.r.data(), p.work.data(), static_cast<Integer>(p.work.size()), &info);
}

}  // namespace

BENCHMARK_CAPTURE(run, product, product)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02aac, values)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02abc, vectors)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02faf, vectors_by_kernels)->Apply(sizes);
