// g08eaf_f: randomness by runs up; g08eaz_f and g08eay_f: the steps of it.
#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Carries the count from one piece to the next in g08eaf_f. A thread can follow one sample at a
// time, and the pieces of a sample must come from the same thread.
thread_local RunCounter runs_in_progress;

// Least length of wrk. For maxr = 4 it is 4 * 9 / 2 + 1 = 19; the division is exact because maxr
// and maxr + 5 differ in parity.
std::ptrdiff_t work_for_runs(std::ptrdiff_t maxr) { return maxr * (maxr + 5) / 2 + 1; }

}  // namespace

// Adds one piece of a sample to nruns and ncount, and computes the statistic when the piece is the
// last. The caller must keep the contents of both between pieces, as the first piece alone resets
// them.
void g08eaf_f(const char* cl, Integer n, const double x[], Integer m, Integer maxr, Integer* nruns, Integer ncount[],
              double ex[], double cov[], Integer ldcov, double* chi, double* df, double* prob, double wrk[],
              Integer lwrk, Integer* ifail, Integer)
{
    const xel::IfailReport report("G08EAF", ifail);
    const Piece piece(cl);
    if (!piece.known) return report.error(1, " ** On entry, CL is not valid : CL = %1.1s", cl);
    if (n < (piece.only() ? 3 : 1))
        return report.error(2, " ** On entry, N.lt.1 or with CL = 'S' or 's' N.lt.3 : N =%16ld", n);
    if (piece.only() && m > n)
        return report.error(3,
                            " ** On entry, with CL = 'S' or 's', M is greater than N :\n"
                            "    M = %16ld and N = %16ld",
                            m, n);
    if (maxr < 1) return report.error(4, " ** On entry, MAXR.lt.1 : MAXR =%16ld", maxr);
    // Checked for a sample given whole; the n of a piece does not tell the length of the full
    // sample.
    if (piece.only() && maxr >= n)
        return report.error(4,
                            " ** On entry, with CL = 'S' or 's', MAXR is greater than or equal to N\n"
                            "     MAXR = %16ld and N = %16ld",
                            maxr, n);
    if (ldcov < maxr)
        return report.error(5,
                            " ** On entry, the leading dimension of COV is less than MAXR :\n"
                            "     LDCOV = %16ld and MAXR = %16ld",
                            ldcov, maxr);
    if (lwrk < work_for_runs(maxr))
        return report.error(6,
                            " ** On entry, the size of the work array, defined by LWRK, is not large enough.\n"
                            "     LWRK = %16ld and should be at least = %16ld",
                            lwrk, work_for_runs(maxr));
    if (piece.first) {
        runs_in_progress = {};
        *nruns = 0;
        std::fill_n(ncount, maxr, 0);
    }
    if (!runs_in_progress.count(n, x, m, maxr, *nruns, ncount))
        return report.error(7, " ** There are ties present in the sample ");
    if (!piece.last) return report.success();

    const std::ptrdiff_t total = runs_in_progress.total;
    if (total < maxr)
        return report.error(8,
                            " ** The total length of the runs found is less than MAXR\n"
                            "    MAXR =%16ld whereas total length of all runs =%16ld",
                            maxr, total);
    const xel::MatrixView<double> covariance{cov, 1, ldcov};
    // wrk is scratch for expect_runs first and holds the differences afterwards. The statistic
    // must be taken before the second call of expect_runs, which gets wrk as scratch again.
    expect_runs(static_cast<double>(total), maxr, ex, covariance, wrk);
    double* const excess = wrk;
    for (Integer k = 0; k < maxr; ++k) excess[k] = ncount[k] - ex[k];
    const double statistic = quadratic_form_of_inverse(maxr, covariance, excess);
    // The factor has taken the place of the covariances, which the caller gets.
    expect_runs(static_cast<double>(total), maxr, ex, covariance, wrk);
    // Tested after ex and cov are restored, so the caller gets them with this error too.
    if (!(statistic >= 0.0)) return report.error(9, " ** COV is not positive definite. Try a smaller value for MAXR.");
    *chi = statistic;
    *df = maxr;
    *prob = chi_square_probability(statistic, maxr);
    // A shortfall of runs is reported with chi, df and prob already set.
    if (*nruns < m) return report.error(10, " ** Only %16ld runs found but %16ld requested.", *nruns, m);
    report.success();
}

// Gives the expected counts and covariances alone, for a total of ntot. ifail is 1 for an argument
// out of range, and nothing else is written then.
void g08eaz_f(Integer ntot, Integer maxr, double ex[], double cov[], Integer ldcov, double wrk[], Integer lwrk,
              Integer* ifail)
{
    *ifail = ntot < 1 || maxr < 1 || ldcov < maxr || lwrk < work_for_runs(maxr);
    if (*ifail == 0) expect_runs(ntot, maxr, ex, {cov, 1, ldcov}, wrk);
}

// Quadratic form of x with the inverse of the symmetric matrix a, of which one triangle is read.
// The work is done on copies, so a and x stay as they are. ifail ends as 1 for bad arguments, 3
// without memory and 2 when the form is negative or NaN; q is set for 0 alone.
void g08eay_f(const char* uplo, Integer n, const double a[], Integer lda, const double x[], double* q, double work[],
              Integer* ifail, Integer)
{
    const bool lower = *uplo == 'L' || *uplo == 'l';
    *ifail = n < 1 || lda < n || (!lower && *uplo != 'U' && *uplo != 'u');
    if (*ifail != 0) return;
    const xel::Workspace<double> copy(n, n);
    *ifail = 3;
    if (!copy) return;
    // Both views show a lower triangle. For U the steps are swapped: with lda = 3, given(2, 0)
    // reads a[6], the element in row 0 and column 2.
    const xel::MatrixView<const double> given =
        lower ? xel::MatrixView<const double>{a, 1, lda} : xel::MatrixView<const double>{a, lda};
    const xel::MatrixView<double> factor{copy, 1, n};
    for (Integer j = 0; j < n; ++j)
        for (Integer i = j; i < n; ++i) factor(i, j) = given(i, j);
    std::copy_n(x, n, work);
    const double form = quadratic_form_of_inverse(n, factor, work);
    *ifail = form >= 0.0 ? 0 : 2;
    if (*ifail == 0) *q = form;
}
