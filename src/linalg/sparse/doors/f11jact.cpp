// f11jac: incomplete Cholesky factorisation of a sparse symmetric matrix.
#include "frame/report.hpp"
#include "linalg/sparse/argument_checks.hpp"
#include "linalg/sparse/incomplete_cholesky.hpp"
#include "xel/f11.h"

void f11jac(Integer n, Integer nnz, double** a, Integer* la, Integer** irow, Integer** icol, Integer lfill, double dtol,
            Xel_SparseSym_Fact mic, double dscale, Xel_SparseSym_Piv pstrat, Integer ipiv[], Integer istr[],
            Integer* nnzc, Integer* npivm, Xel_Sparse_Comm*, XelError* fail)
{
    using xel::sparse::Kind;
    const xel::Report report("f11jac", fail);
    *nnzc = 0;
    // nnzc has been set to 0 before these checks, so a refused call leaves no old count behind. n,
    // nnz and la are accepted before the lists are read.
    if (!xel::sparse::accepts_factorisation(report, Kind::symmetric, n, nnz, *la, lfill, dtol) ||
        !report.one_of("mic", mic, {Xel_SparseSym_ModFact, Xel_SparseSym_UnModFact}) ||
        !report.one_of("pstrat", pstrat, {Xel_SparseSym_NoPiv, Xel_SparseSym_MarkPiv, Xel_SparseSym_UserPiv}))
        return;
    if (check_list(n, nnz, *irow, *icol, Kind::symmetric).fault != xel::sparse::ListFault::none)
        return report.error<XE_SYMM_MATRIX_DUP>();
    // ipiv is input only for Xel_SparseSym_UserPiv, and then it has to hold each number from 1 to
    // n once. For the other strategies its contents aren't checked.
    if (pstrat == Xel_SparseSym_UserPiv && !xel::is_permutation(ipiv, n, 1))
        return report.error<XE_INVALID_ROW_PIVOT>();

    const xel::sparse::FillLimit fill{lfill, dtol, mic == Xel_SparseSym_ModFact};
    // dscale is an addition to 1: 0.1 scales the diagonal by 1.1, and 0 leaves it as it is. The
    // arrays go in as pointers to the caller's pointers, together with la, and a result of false
    // is reported as lack of memory.
    if (!factorise_cholesky(n, 1.0 + dscale, fill, {pstrat, ipiv},
                            {.nnz = nnz,
                             .a = a,
                             .la = la,
                             .row = irow,
                             .column = icol,
                             .start = istr,
                             .count = nnzc,
                             .changed_pivots = npivm}))
        return report.out_of_memory();
    report.success();
}
