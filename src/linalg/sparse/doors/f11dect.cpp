// f11dec: solves a sparse system, preconditioned by its own diagonal or triangles.
#include "linalg/sparse/driver.hpp"

void f11dec(Xel_SparseNsym_Method method, Xel_SparseNsym_PrecType precon, Integer n, Integer nnz, const double a[],
            const Integer irow[], const Integer icol[], double omega, const double b[], Integer m, double tol,
            Integer maxitn, double x[], double* rnorm, Integer* itn, Xel_Sparse_Comm* comm, XelError* fail)
{
    using xel::sparse::Kind, xel::sparse::OwnPreconditioner;
    const xel::Report report("f11dec", fail);
    // The checks stop at the first that fails, so one refusal is reported at most. They come
    // before check_list because that reads nnz elements of irow and icol.
    if (!report.at_least("n", n, 1) || !report.at_least("maxitn", maxitn, 1) ||
        !accepts_entry_count(report, Kind::general, n, nnz) || !report.below("tol", tol, 1.0, "1.0") ||
        !xel::sparse::accepts_m(report, method, n, m, "min(n,50)", "MIN(n,10)"))
        return;
    if (check_list(n, nnz, irow, icol, Kind::general).fault != xel::sparse::ListFault::none)
        return report.error<XE_NONSYMM_MATRIX_DUP>();
    const bool relaxation = precon == Xel_SparseNsym_SSORPrec;
    // The choice of the preconditioner below ends in none for every value it doesn't know, so an
    // unknown precon has to be refused here.
    if (!report.one_of("precon", precon, {Xel_SparseNsym_NoPrec, Xel_SparseNsym_SSORPrec, Xel_SparseNsym_JacPrec}))
        return;
    // Written as a negation so that a NaN is refused too. Both limits are excluded, and omega
    // isn't looked at for the other preconditioners.
    if (relaxation && !(omega > 0.0 && omega < 2.0))
        return report.error<XE_REAL>("omega", omega, "0.0 < omega < 2.0) when precon = Xel_SparseNsym_SSORPrec");
    // method_of_general takes everything but RGMRES and CGS for BiCGSTAB, so an unknown method
    // must not get that far.
    if (!report.one_of("method", method, {Xel_SparseNsym_RGMRES, Xel_SparseNsym_CGS, Xel_SparseNsym_BiCGSTAB})) return;

    // A zero on the diagonal is found only in solve_system, and only if a preconditioner is
    // wanted.
    solve_system({.report = report,
                  .kind = Kind::general,
                  .matrix = {n, nnz, a, irow, icol},
                  .b = b,
                  .tol = tol,
                  .maxitn = maxitn,
                  .x = x,
                  .rnorm = rnorm,
                  .itn = itn,
                  .comm = comm},
                 xel::sparse::method_of_general(method), m,
                 relaxation                         ? OwnPreconditioner::relaxation
                 : precon == Xel_SparseNsym_JacPrec ? OwnPreconditioner::diagonal
                                                    : OwnPreconditioner::none,
                 omega);
}
