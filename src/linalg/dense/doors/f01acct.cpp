// f01acc: the inverse of a real symmetric positive-definite matrix, right to working accuracy.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "linalg/dense/inverse_beneath.hpp"
#include "xel/f01.h"

// Clears *iter before the checks, so that it is 0 when an argument is rejected or the matrix is
// not positive-definite.
void f01acc(Integer n, double a[], Integer tda, double b[], Integer tdb, double z[], Integer* iter, XelError* fail)
{
    const xel::Report report("f01acc", fail);
    *iter = 0;
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n)) return;

    if (!xel::invert_beneath(n, {a, tda})) return report.error<XE_NOT_POS_DEF>();
    // Refinement starts from what invert_beneath left in a, so it must come second and only after
    // success.
    if (!xel::refine_inverse(n, xel::precision, {a, tda}, {b, tdb}, z, *iter)) return report.error<XE_ITER_FAIL_CONV>();
    report.success();
}
