// f02apc: the eigenvalues of a real upper Hessenberg matrix.
#include "frame/report.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "xel/internal/f02.h"

// Hands h and the caller's eps to the shared Hessenberg iteration and reports its result, without
// checking n or tdh first.
void f02apc(Integer n, double eps, double h[], Integer tdh, Complex r[], Integer iter[], XelError* fail)
{
    const xel::Report report("f02apc", fail);
    if (!xel::find_hessenberg_eigenvalues(n, eps, {h, tdh}, xel::Eigenvalues(r), iter))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_sweeps(n));
    report.success();
}
