// f02amc: the eigenvalues of a symmetric tridiagonal matrix, and real eigenvectors.
#include "frame/report.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "xel/internal/f02.h"

void f02amc(Integer n, double acc, double d[], double e[], double z[], Integer tdz, XelError* fail)
{
    const xel::Report report("f02amc", fail);
    if (!xel::find_eigensystem<double>(n, acc, d, e, {z, tdz}))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
