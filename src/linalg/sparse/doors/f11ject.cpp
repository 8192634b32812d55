// f11jec: solves a sparse symmetric system, preconditioned by its own diagonal or triangle.
#include "linalg/sparse/driver.hpp"

void f11jec(Xel_SparseSym_Method method, Xel_SparseSym_PrecType precon, Integer n, Integer nnz, const double a[],
            const Integer irow[], const Integer icol[], double omega, const double b[], double tol, Integer maxitn,
            double x[], double* rnorm, Integer* itn, Xel_Sparse_Comm* comm, XelError* fail)
{
    using xel::sparse::Kind, xel::sparse::OwnPreconditioner;
    const xel::Report report("f11jec", fail);
    // method and precon have to be known values from here on, since both are translated below by
    // choices whose last branch takes whatever is left.
    if (!report.at_least("n", n, 1) || !accepts_entry_count(report, Kind::symmetric, n, nnz) ||
        !report.at_least("maxitn", maxitn, 1) || !report.below("tol", tol, 1.0, "1.0") ||
        !report.one_of("method", method, {Xel_SparseSym_CG, Xel_SparseSym_Lanczos}) ||
        !report.one_of("precon", precon, {Xel_SparseSym_NoPrec, Xel_SparseSym_SSORPrec, Xel_SparseSym_JacPrec}))
        return;
    const bool relaxation = precon == Xel_SparseSym_SSORPrec;
    // Here 0 and 2 themselves are accepted, whereas f11dec refuses both. A NaN fails the
    // comparisons and is refused. Without relaxation, omega may be anything.
    if (relaxation && !(omega >= 0.0 && omega <= 2.0))
        return report.error<XE_REAL>("omega", omega, "0.0 <= omega <= 2.0.");
    // Comes after the check of omega, the other way round than in f11dec: a call with a bad omega
    // and a bad list reports omega here.
    if (check_list(n, nnz, irow, icol, Kind::symmetric).fault != xel::sparse::ListFault::none)
        return report.error<XE_SYMM_MATRIX_DUP>();

    // The System is a temporary that refers to report and to the caller's arrays. It lasts until
    // solve_system returns, which is when the solve is over, so nothing may keep a reference to it
    // beyond that.
    solve_system({.report = report,
                  .kind = Kind::symmetric,
                  .matrix = {n, nnz, a, irow, icol},
                  .b = b,
                  .tol = tol,
                  .maxitn = maxitn,
                  .x = x,
                  .rnorm = rnorm,
                  .itn = itn,
                  .comm = comm},
                 xel::sparse::method_of_symmetric(method), 0,
                 relaxation                        ? OwnPreconditioner::relaxation
                 : precon == Xel_SparseSym_JacPrec ? OwnPreconditioner::diagonal
                                                   : OwnPreconditioner::none,
                 omega);
}
