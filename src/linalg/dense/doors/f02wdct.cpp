// f02wdc: factorises a real matrix as A = Q R, and decomposes R into singular values where it is ill-conditioned.
#include "linalg/dense/least_squares.hpp"
#include "xel/internal/f02.h"

// Checks the sizes, lets factorise_by_need do the work, and copies its outcome to the caller. The
// incoming *svd goes in as an argument and is then overwritten with whether R was decomposed.
// *irank and work[0] are set after has_converged accepts the outcome, so they keep their old
// contents on failure.
void f02wdc(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double tol, Boolean* svd,
            Integer* irank, double z[], double sv[], Boolean wantr, double r[], Integer tdr, Boolean wantpt,
            double pt[], Integer tdpt, double work[], Integer, XelError* fail)
{
    const xel::Report report("f02wdc", fail);
    // n is tested before m because m is measured against it. tdr matters where R is wanted, but
    // tdpt is tested even when wantpt is false.
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, "n", n) || !report.spans("tda", tda, "n", n) ||
        !report.spans("tdpt", tdpt, "n", n) || (wantr && !report.spans("tdr", tdr, "n", n)))
        return;

    const xel::FactorOutcome outcome = xel::factorise_by_need({.m = m,
                                                               .n = n,
                                                               .a = {a, tda},
                                                               .scalars = z,
                                                               .b = wantb ? b : nullptr,
                                                               .tolerance = tol,
                                                               .sv = sv,
                                                               .u = {wantr != 0, r, tdr},
                                                               .p_adjoint = {wantpt != 0, pt, tdpt},
                                                               .work = work},
                                                              *svd);
    *svd = outcome.decomposed;
    if (!xel::has_converged(report.errnum(outcome.left), outcome, n)) return;

    *irank = outcome.rank;
    // The meaning of work[0] depends on *svd: iterations less one after a decomposition, the
    // condition otherwise.
    work[0] = outcome.decomposed ? outcome.iterations - 1 : outcome.condition;
    if (outcome.decomposed) report.success();
}
