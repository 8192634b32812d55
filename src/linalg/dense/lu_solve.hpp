// Solutions from the factors that a factorisation with determinant leaves.
#pragma once

#include "frame/report.hpp"
#include "linalg/factor/lu.hpp"

namespace xel {

inline bool accepts_system(const Report& report, Integer n, Integer nrhs, Integer tda, Integer tdb)
{
    return report.at_least("n", n, 1) && report.spans("tda", tda, "n", n) && report.at_least("nrhs", nrhs, 1) &&
           report.spans("tdb", tdb, "nrhs", nrhs);
}

template <class T>
void solve_with_factors(const Report& report, Integer n, Integer nrhs, const T a[], Integer tda, const Integer pivot[],
                        T b[], Integer tdb)
{
    if (!accepts_system(report, n, nrhs, tda, tdb)) return;
    solve_lu<T>(NoTranspose, n, nrhs, {a, tda}, pivot, {b, tdb});
    report.success();
}

}  // namespace xel
