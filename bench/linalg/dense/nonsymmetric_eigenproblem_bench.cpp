// Nonsymmetric eigenproblems beside the matrix product of the same order, by which their speed is judged.
#include <algorithm>
#include <random>
#include <vector>

#include "linalg/dense/square_problem.hpp"
#include "xel/f02.h"
#include "xel/f06.h"

namespace {

struct Problem {
    explicit Problem(Integer n) : n(n), original(std::size_t(n) * n), b(original), r(n), v(original.size()), iter(n)
    {
        std::mt19937_64 bits(1);
        std::normal_distribution<double> normal;
        for (double& x : original) x = normal(bits);
    }
    Integer n;
    std::vector<double> original, a, b;
    std::vector<Complex> r, v;
    std::vector<Integer> iter;
};

void product(Problem& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.a.data(), p.n, p.a.data(), p.n, 0.0, p.b.data(), p.n);
}
void values(Problem& p) { f02afc(p.n, p.a.data(), p.n, p.r.data(), p.iter.data(), nullptr); }
// The graph of a path, whose diagonal tells no size.
void path_values(Problem& p)
{
    std::fill(p.a.begin(), p.a.end(), 0.0);
    for (Integer i = 1; i < p.n; ++i) p.a[i * std::size_t(p.n) + i - 1] = p.a[(i - 1) * std::size_t(p.n) + i] = 1.0;
    values(p);
}
void vectors(Problem& p) { f02agc(p.n, p.a.data(), p.n, p.r.data(), p.v.data(), p.n, p.iter.data(), nullptr); }

}  // namespace

BENCHMARK_CAPTURE(run, product, product)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02afc, values)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02afc_path, path_values)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02agc, vectors)->Apply(sizes);
