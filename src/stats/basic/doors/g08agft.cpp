// g08agf_f: Wilcoxon's signed-rank test.
#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Runs the signed-rank test with options given as letters in either case, and turns the outcome
// into numbered errors. The two unnamed Integers at the end are ignored.
void g08agf_f(Integer n, const double x[], double xme, const char* tail, const char* zeros, double* w, double* z,
              double* p, Integer* nnz, double wrk[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("G08AGF", ifail);
    const Xel_TailProbability wanted = rank_tail_of_letter(tail);
    const bool rank_zeros = *zeros == 'Y' || *zeros == 'y';
    if (wanted == Xel_NoOption) return report.error(1, " ** On entry, TAIL is not valid: TAIL = %1.1s", tail);
    // Needed because rank_zeros is false both for N and for an invalid letter.
    if (!rank_zeros && *zeros != 'N' && *zeros != 'n')
        return report.error(1, " ** On entry, ZEROS is not valid: ZEROS = %1.1s", zeros);
    if (n < 1) return report.error(2, " ** On entry, N.lt.1 : N = %16ld", n);
    const xel::Workspace<Integer> order(n);
    RankSumTest test;
    // wrk must hold 2n values: with n = 5, sizes take wrk[0] to wrk[4] and ranks wrk[5] to wrk[9].
    // A failed allocation skips the test.
    const Integer code =
        order ? test_signed_ranks(n, x, xme, wanted, rank_zeros, wrk, order, wrk + n, test, *nnz) : XE_ALLOC_FAIL;
    if (code == XE_ALLOC_FAIL) return report.error(4);
    if (code != XE_NOERROR) return report.error(3, " ** All elements of the sample equal XME, i.e. (Variance = 0)");
    *w = test.sum;
    *z = test.score;
    *p = test.p;
    report.success();
}
