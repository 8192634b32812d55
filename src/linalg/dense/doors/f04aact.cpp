// f04aac: solves A X = B for a real general matrix.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "linalg/dense/singularity.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f04.h"

void f04aac(double a[], Integer tda, const double b[], Integer tdb, Integer n, Integer m, double c[], Integer tdc,
            XelError* fail)
{
    const xel::Report report("f04aac", fail);
    if (!report.at_least("m", m, 0) || !report.at_least("n", n, 0) || !report.spans("tda", tda, "n", n) ||
        !report.spans("tdb", tdb, "m", m) || !report.spans("tdc", tdc, "m", m))
        return;

    // The pivots take the places of the measures of their rows.
    const xel::Workspace<double> pivot(n);
    if (!pivot) return report.out_of_memory();

    xel::copy_region(xel::whole_matrix, n, m, b, tdb, c, tdc);

    const xel::MatrixView<double> matrix{a, tda};
    xel::RowSizes<double> sizes(pivot);
    if (sizes.measure(n, n, matrix) != 0 || xel::factorise_lu<double, double>(n, n, matrix, sizes, pivot) != 0)
        return report.error<XE_SINGULAR>();
    const Integer judgement = xel::judge_factors<double>(n, matrix);
    if (judgement != XE_NOERROR) return report.error(judgement);
    xel::solve_lu<double, double>(NoTranspose, n, m, matrix, pivot, {c, tdc});
    // Callers with a handler rely on its silence here: it sees only failures.
}
