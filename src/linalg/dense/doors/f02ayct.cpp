// f02ayc: the eigenvalues of a symmetric tridiagonal matrix, and complex eigenvectors.
#include "frame/report.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "xel/internal/f02.h"

void f02ayc(Integer n, double acc, double d[], double e[], Complex z[], Integer tdz, XelError* fail)
{
    const xel::Report report("f02ayc", fail);
    if (!xel::find_eigensystem<Complex>(n, acc, d, e, {z, tdz}))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
