// f11jcc: solves a sparse symmetric system, preconditioned by the factor of f11jac.
#include "linalg/sparse/driver.hpp"

void f11jcc(Xel_SparseSym_Method method, Integer n, Integer nnz, const double a[], Integer la, const Integer irow[],
            const Integer icol[], const Integer ipiv[], const Integer istr[], const double b[], double tol,
            Integer maxitn, double x[], double* rnorm, Integer* itn, Xel_Sparse_Comm* comm, XelError* fail)
{
    using xel::sparse::Kind, xel::sparse::SymmetricMethod;
    const xel::Report report("f11jcc", fail);
    // method is settled here because method_of_symmetric takes all but Lanczos for conjugate
    // gradients.
    if (!report.at_least("n", n, 1) || !accepts_entry_count(report, Kind::symmetric, n, nnz) ||
        !report.below("tol", tol, 1.0, "1.0") || !report.at_least("maxitn", maxitn, 1) ||
        !xel::sparse::accepts_length(report, la, nnz, "2 * nnz") ||
        !report.one_of("method", method, {Xel_SparseSym_CG, Xel_SparseSym_Lanczos}))
        return;
    if (check_list(n, nnz, irow, icol, Kind::symmetric).fault != xel::sparse::ListFault::none)
        return report.error<XE_INVALID_SCS>();

    // Both arrays have n elements. seen serves the check of the factor alone, while scratch is
    // used again in each application of the preconditioner, so memory has to last until the solve
    // has ended.
    double* scratch;
    Integer* seen;
    const xel::WorkArrays memory(xel::array(scratch, n), xel::array(seen, n));
    if (!memory) return report.out_of_memory();
    // The factor and the matrix share a and icol. The matrix below is limited to its nnz entries,
    // while the check of the factor is given la.
    const xel::sparse::CholeskyFactor factor{n, a, icol, istr, ipiv};
    // Callers hold the factor between f11jac and this call and may have changed it, so it is
    // checked before the first solve uses its indices.
    if (!factor.is_intact(la, irow, seen)) return report.error<XE_INVALID_SCS_PRECOND>();
    const xel::sparse::System system{.report = report,
                                     .kind = Kind::symmetric,
                                     .matrix = {n, nnz, a, irow, icol},
                                     .b = b,
                                     .tol = tol,
                                     .maxitn = maxitn,
                                     .x = x,
                                     .rnorm = rnorm,
                                     .itn = itn,
                                     .comm = comm};
    // The function captures factor and scratch by reference. That holds because solve_system runs
    // the whole iteration before it returns. The 0 is m, which is a parameter of the general
    // methods.
    solve_system(system, xel::sparse::method_of_symmetric(method), 0, true,
                 [&](const double u[], double v[]) { factor.solve(u, v, scratch); });
}
