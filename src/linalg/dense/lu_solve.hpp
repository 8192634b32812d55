// Solutions from the factors that a factorisation with determinant leaves.
#pragma once

#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/factor/lu.hpp"
#include "linalg/kernels/copies.hpp"

namespace xel {

inline bool accepts_system(const Report& report, Integer n, Integer nrhs, Integer tda, Integer tdb)
{
    return report.at_least("n", n, 1) && report.spans("tda", tda, "n", n) && report.at_least("nrhs", nrhs, 1) &&
           report.spans("tdb", tdb, "nrhs", nrhs);
}

// Checks the rows that a factorisation exchanged, which are counted from 1.
inline bool accepts_pivots(const Report& report, Integer n, const Integer pivot[])
{
    for (Integer i = 0; i < n; ++i)
        if (pivot[i] < 1 || pivot[i] > n) {
            const Text name("pivot[%ld]", i);
            return report.at_least(name, pivot[i], 1) && report.at_most(name, pivot[i], n);
        }
    return true;
}

template <class T>
void solve_with_factors(const Report& report, Integer n, Integer nrhs, const T a[], Integer tda, const Integer pivot[],
                        T b[], Integer tdb)
{
    if (!accepts_system(report, n, nrhs, tda, tdb) || !accepts_pivots(report, n, pivot)) return;
    solve_lu<T>(NoTranspose, n, nrhs, {a, tda}, pivot, {b, tdb});
    report.success();
}

// Solves A X = B with the Cholesky factor in the given triangle of a.
template <class T>
void solve_with_cholesky(const Report& report, TriangleOption triangle, Integer n, Integer nrhs, const T a[],
                         Integer tda, const double diag_inv[], const T b[], Integer tdb, T x[], Integer tdx)
{
    if (!accepts_system(report, n, nrhs, tda, tdb) || !report.spans("tdx", tdx, "nrhs", nrhs)) return;
    copy_region(whole_matrix, n, nrhs, b, tdb, x, tdx);
    solve_beside<T>(triangle, {a, tda}, diag_inv, n, nrhs, {x, tdx});
    report.success();
}

}  // namespace xel
