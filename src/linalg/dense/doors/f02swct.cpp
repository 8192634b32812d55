// f02swc: reduces a real upper triangular matrix to bidiagonal form by plane rotations.
#include "linalg/dense/rotation_doors.hpp"
#include "xel/f02.h"

void f02swc(Integer n, double a[], Integer tda, double d[], double e[], Integer ncoly, double y[], Integer tdy,
            Boolean wantq, double q[], Integer tdq, XelError* fail)
{
    const xel::Report report("f02swc", fail);
    if (!xel::accepts_reduction(report, n, tda, ncoly, tdy, wantq, tdq)) return;
    xel::reduce_real_triangle(n, {a, tda}, d, e, ncoly, {y, tdy}, wantq, {q, tdq});
    report.success();
}
