// f01rec: forms columns of the unitary factor that f01rcc has left.
#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

// Forms the columns over the reflections in a, once the arguments have passed. With ncolq = 0 it
// succeeds whatever the other arguments are, wheret included.
void f01rec(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer ncolq, Complex a[], Integer tda,
            const Complex theta[], XelError* fail)
{
    const xel::Report report("f01rec", fail);
    if (ncolq == 0) return report.success();
    // The two tests of tda together ask for the larger of n and ncolq.
    if (!xel::knows_place(report, wheret) || !xel::accepts_columns(report, m, n, ncolq) ||
        !report.spans("tda", tda, "n", n) || !report.spans("tda", tda, "max(n,ncolq)", ncolq))
        return;
    xel::form_columns_of_factor<Complex>(report, wheret, m, n, ncolq, a, tda, theta);
}
