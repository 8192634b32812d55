// f02avc: the eigenvalues of a symmetric tridiagonal matrix.
#include "frame/report.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "xel/internal/f02.h"

void f02avc(Integer n, double acc, double d[], double e[], XelError* fail)
{
    const xel::Report report("f02avc", fail);
    if (!xel::find_eigenvalues(n, acc, d, e)) return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
