// f11dcc: solves a sparse system, preconditioned by the factors of f11dac.
#include "linalg/sparse/driver.hpp"

// One set of arrays serves twice: the first nnz entries are the matrix, and the factors of f11dac
// are read from the same a and icol through istr and idiag. That is why la has to be at least 2 *
// nnz.
void f11dcc(Xel_SparseNsym_Method method, Integer n, Integer nnz, const double a[], Integer la, const Integer irow[],
            const Integer icol[], const Integer ipivp[], const Integer ipivq[], const Integer istr[],
            const Integer idiag[], const double b[], Integer m, double tol, Integer maxitn, double x[], double* rnorm,
            Integer* itn, Xel_Sparse_Comm* comm, XelError* fail)
{
    using xel::sparse::Kind;
    const xel::Report report("f11dcc", fail);
    if (!report.at_least("n", n, 1) || !accepts_entry_count(report, Kind::general, n, nnz) ||
        !xel::sparse::accepts_length(report, la, nnz, "2 * nnz") || !report.at_least("maxitn", maxitn, 1) ||
        !report.below("tol", tol, 1.0, "1.0") ||
        !xel::sparse::accepts_m(report, method, n, m, "min(n,50)", "min(n,10)"))
        return;
    // The list has to be sorted and without duplicates; every fault gets the same code.
    if (check_list(n, nnz, irow, icol, Kind::general).fault != xel::sparse::ListFault::none)
        return report.error<XE_INVALID_CS>();
    // As this comes after the list, an unknown method with a bad list is reported as the bad list.
    if (!report.one_of("method", method, {Xel_SparseNsym_RGMRES, Xel_SparseNsym_CGS, Xel_SparseNsym_BiCGSTAB})) return;

    double* scratch;
    Integer* seen;
    // Both are taken once for the whole solve; scratch then serves each application of the
    // factors.
    const xel::WorkArrays memory(xel::array(scratch, n), xel::array(seen, n));
    if (!memory) return report.out_of_memory();
    const xel::sparse::IncompleteLu factors{
        .n = n, .a = a, .column = icol, .start = istr, .diagonal = idiag, .p = ipivp, .q = ipivq};
    // The factors passed through the caller's hands since f11dac, so their structure is checked
    // once, before the iteration relies on it.
    if (!factors.is_intact(la, irow, seen)) return report.error<XE_INVALID_CS_PRECOND>();
    // The results go straight to the caller's x, rnorm and itn.
    const xel::sparse::System system{.report = report,
                                     .kind = Kind::general,
                                     .matrix = {n, nnz, a, irow, icol},
                                     .b = b,
                                     .tol = tol,
                                     .maxitn = maxitn,
                                     .x = x,
                                     .rnorm = rnorm,
                                     .itn = itn,
                                     .comm = comm};
    // The preconditioning step solves with the factors for u and puts the result in v. It refers
    // to factors and scratch by reference, so both have to live until solve_system returns.
    solve_system(system, xel::sparse::method_of_general(method), m, true,
                 [&](const double u[], double v[]) { factors.solve(u, v, scratch); });
}
