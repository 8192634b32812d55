// f01qac: factorises a real matrix as A = Q R by guarded reflections.
#include "frame/report.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/internal/f01.h"

// Factorises in c, with the scalars of the reflections going to zeta. It needs m of at least n,
// and both trailing dimensions must span n columns.
void f01qac(Integer m, Integer n, const double a[], Integer tda, double c[], Integer tdc, double zeta[], XelError* fail)
{
    const xel::Report report("f01qac", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, "n", n) || !report.spans("tda", tda, "n", n) ||
        !report.spans("tdc", tdc, "n", n))
        return;

    // When c is a, the work is done in place; otherwise a stays as it was.
    if (c != a) xel::copy_region(xel::whole_matrix, m, n, a, tda, c, tdc);
    xel::factorise_by_guarded_reflections(m, n, {c, tdc}, zeta);
}
