// f01aac: the inverse of a real general matrix.
#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "xel/f01.h"

// Arguments are checked in order, and the first one that fails ends the call before a or x is
// touched.
void f01aac(double a[], Integer tda, Integer n, double x[], Integer tdx, XelError* fail)
{
    const xel::Report report("f01aac", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdx", tdx, "n", n)) return;
    report.conclude(xel::invert_general(n, {a, tda}, {x, tdx}));
}
