// f11dac: incomplete LU factorisation of a sparse matrix.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/sparse/argument_checks.hpp"
#include "linalg/sparse/incomplete_lu.hpp"
#include "xel/f11.h"

// Arguments are tested from the cheap to the costly: single values, then the whole list, then the
// permutations. *nnzc is 0 on every refusal.
void f11dac(Integer n, Integer nnz, double** a, Integer* la, Integer** irow, Integer** icol, Integer lfill, double dtol,
            Xel_SparseNsym_Piv pstrat, Xel_SparseNsym_Fact milu, Integer ipivp[], Integer ipivq[], Integer istr[],
            Integer idiag[], Integer* nnzc, Integer* npivm, XelError* fail)
{
    using xel::sparse::Kind;
    const xel::Report report("f11dac", fail);
    *nnzc = 0;
    if (!xel::sparse::accepts_factorisation(report, Kind::general, n, nnz, *la, lfill, dtol) ||
        !report.one_of(
            "pstrat", pstrat,
            {Xel_SparseNsym_NoPiv, Xel_SparseNsym_UserPiv, Xel_SparseNsym_PartialPiv, Xel_SparseNsym_CompletePiv}) ||
        !report.one_of("milu", milu, {Xel_SparseNsym_ModFact, Xel_SparseNsym_UnModFact}))
        return;
    // Any fault gets this one code, be it a duplicate, a subscript outside or entries out of
    // order, so the list has to be sorted beforehand.
    if (check_list(n, nnz, *irow, *icol, Kind::general).fault != xel::sparse::ListFault::none)
        return report.error<XE_NONSYMM_MATRIX_DUP>();
    // Only with the user's own pivots are ipivp and ipivq input that has to be right; both must
    // hold each number from 1 to n once.
    if (pstrat == Xel_SparseNsym_UserPiv && !(xel::is_permutation(ipivp, n, 1) && xel::is_permutation(ipivq, n, 1)))
        return report.error<XE_INVALID_ROWCOL_PIVOT>();

    const xel::sparse::FillLimit fill{lfill, dtol, milu == Xel_SparseNsym_ModFact};
    // The arrays and their length are handed on by address, so that factorise_lu can put longer
    // ones in their place. Callers have to use the pointers and *la as they are afterwards.
    if (!factorise_lu(n, fill, {pstrat, ipivp, ipivq},
                      {.nnz = nnz,
                       .a = a,
                       .la = la,
                       .row = irow,
                       .column = icol,
                       .start = istr,
                       .count = nnzc,
                       .changed_pivots = npivm},
                      idiag))
        return report.out_of_memory();
    report.success();
}
