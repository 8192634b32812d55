// f01qec: forms columns of the orthogonal factor that f01qcc has left.
#include <algorithm>

#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

// Checks the arguments and forms the columns over the reflections in a. With ncolq = 0 it succeeds
// before m, n and tda are looked at.
void f01qec(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer ncolq, double a[], Integer tda,
            const double zeta[], XelError* fail)
{
    const xel::Report report("f01qec", fail);
    if (!xel::knows_place(report, wheret)) return;
    if (ncolq == 0) return report.success();
    // Rows must hold the n stored columns and the ncolq formed ones: n = 3 and ncolq = 5 need tda
    // of 5.
    if (!xel::accepts_columns(report, m, n, ncolq) || !report.spans("tda", tda, "max(n,ncolq)", std::max(n, ncolq)))
        return;
    xel::form_columns_of_factor<double>(report, wheret, m, n, ncolq, a, tda, zeta);
}
