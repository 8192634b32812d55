// General eigenproblems, alone and with their Schur form, beside the matrix product of the same order.
#include <cmath>
#include <vector>

#include "linalg/dense/square_problem.hpp"
#include "xel/f02.h"
#include "xel/f06.h"
#include "xel/internal/f08.h"

namespace {

// Times the reduction to Hessenberg form, the eigenvalues, the Schur form and f02ecc with
// eigenvectors. The shared run copies original into a before each call. The eigenvalue and Schur
// timings include the reduction, as solve calls reduce first.
struct Problem {
    explicit Problem(Integer n)
        : n(n), a(std::size_t(n) * n), z(a.size()), wr(n), wi(n), work(34 * std::size_t(n)), w(n), v(a.size())
    {
        // The two remainders repeat together only after 1999 * 1013 = 2024987 elements, far beyond
        // the 250000 of order 500.
        for (std::size_t k = 0; k < a.size(); ++k) a[k] = std::sin(0.7 * double(k % 1999) * double(k % 1013));
        original = a;
    }
    void reduce()
    {
        Integer info;
        // z lends its space to the scalars of the reduction; solve then passes the same array on,
        // so they do not survive it.
        f08nef(n, 1, n, a.data(), n, z.data(), work.data(), static_cast<Integer>(work.size()), &info);
    }
    Integer n;
    std::vector<double> a, z, wr, wi, work, original;
    std::vector<Complex> w, v;
};

void product(Problem& p)
{
    f06yac(NoTranspose, NoTranspose, p.n, p.n, p.n, 1.0, p.original.data(), p.n, p.original.data(), p.n, 0.0,
           p.z.data(), p.n);
}
void reduction(Problem& p) { p.reduce(); }
void solve(Problem& p, const char* job, const char* compz)
{
    Integer info;
    p.reduce();
    f08pef(job, compz, p.n, 1, p.n, p.a.data(), p.n, p.wr.data(), p.wi.data(), p.z.data(), p.n, p.work.data(), p.n,
           &info);
}
void eigenvalues(Problem& p) { solve(p, "E", "N"); }
void schur_form(Problem& p) { solve(p, "S", "I"); }
void all_eigenvectors(Problem& p)
{
    Integer m;
    // No modulus is below -1, so these bounds take in the whole spectrum and v needs room for n
    // vectors.
    f02ecc(Xel_Select_Modulus, p.n, p.a.data(), p.n, -1.0, 1e300, p.n, &m, p.w.data(), p.v.data(), p.n, nullptr);
}

}  // namespace

BENCHMARK_CAPTURE(run, product, product)->Apply(sizes);
BENCHMARK_CAPTURE(run, reduction, reduction)->Apply(sizes);
BENCHMARK_CAPTURE(run, eigenvalues, eigenvalues)->Apply(sizes);
BENCHMARK_CAPTURE(run, schur_form, schur_form)->Apply(sizes);
BENCHMARK_CAPTURE(run, f02ecc, all_eigenvectors)->Apply(sizes);
