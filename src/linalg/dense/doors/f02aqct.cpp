// f02aqc: the eigenvalues and eigenvectors of a matrix that was reduced to upper Hessenberg form.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "xel/internal/f02.h"

void f02aqc(Integer n, Integer low, Integer high, double eps, double h[], Integer tdh, double v[], Integer tdv,
            Complex r[], Integer iter[], XelError* fail)
{
    const xel::Report report("f02aqc", fail);
    const xel::Workspace<double> work(n, 2);
    if (!work) return report.out_of_memory();
    if (!xel::find_hessenberg_eigensystem(n, {low - 1, high}, eps, {h, tdh}, {v, tdv}, xel::Eigenvalues(r), iter, work))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_sweeps(n));
    report.success();
}
