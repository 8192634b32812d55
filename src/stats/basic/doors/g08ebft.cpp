// g08ebf_f: randomness by pairs.
#include <algorithm>

#include "frame/ifail.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Keeps the state of the walk between the pieces of one sample. It belongs to the thread, so a
// sample must be finished by the thread that began it, before another is begun there.
thread_local PairCounter pairs_in_progress;

// Reports a value that has no cell.
void report_misplaced(const xel::IfailReport& report, Integer number, double value)
{
    report.error(number,
                 " ** On entry at least one element of X is %s .\n"
                 "    All observations must be between 0.0 and 1.0 inclusive.",
                 value < 0.0 ? ".lt. 0.0" : ".gt. 1.0");
}

}  // namespace

// Adds the pairs of one piece to ncount and computes the statistic after the last piece. ncount
// must be left alone between pieces; wrk serves the walk as the array of lag values does in
// g08ebc.
void g08ebf_f(const char* cl, Integer n, const double x[], Integer msize, Integer lag, Integer ncount[], Integer ldc,
              double* ex, double* chi, double* df, double* prob, double wrk[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G08EBF", ifail);
    const Piece piece(cl);
    if (!piece.known) return report.error(1, " ** On entry, CL is not valid : CL = %1.1s", cl);
    if (n < (piece.only() ? 2 : 1))
        return report.error(2, " ** On entry, N.lt.1 or CL = 'S' or 's' and N.lt.2 : N = %16ld", n);
    if (msize <= 1) return report.error(3, " ** On entry, MSIZE.le.1 : MSIZE = %16ld", msize);
    // lag is held against n for a sample given whole; in a series, a piece may be shorter than
    // lag.
    if (lag < 1 || (piece.only() && lag >= n))
        return report.error(4,
                            " ** On entry, LAG.lt.1, or CL = S or s and LAG.ge.N :\n"
                            "    LAG = %16ld and N = %16ld",
                            lag, n);
    if (ldc < msize)
        return report.error(5, " ** On entry, LDC.lt.MSIZE :\n    LDC = %16ld  and MSIZE = %16ld", ldc, msize);
    if (piece.first) {
        pairs_in_progress = {};
        // Cleared column by column, because ldc may exceed msize and the elements between the
        // columns are not part of the table.
        for (std::ptrdiff_t j = 0; j < msize; ++j) std::fill_n(ncount + j * ldc, msize, 0);
    }
    // The walk gives back a value that has no cell, or 0.0 if there was none. Zero is free for
    // this because 0.0 itself has a cell.
    const double misplaced = pairs_in_progress.visit(
        n, x, {msize}, lag, wrk, [&](std::ptrdiff_t i, std::ptrdiff_t j) { ++ncount[i + ldc * j]; });
    if (misplaced != 0.0) return report_misplaced(report, 6, misplaced);
    if (!piece.last) return report.success();

    const double size = msize, pairs = static_cast<double>(pairs_in_progress.pairs);
    *ex = pairs / (size * size);
    // No pair was completed, so the statistic would have nothing to compare with.
    if (*ex == 0.0) return report.error(7);
    *chi = unevenness(msize, msize, ncount, ldc, *ex);
    *df = size * size - 1.0;
    *prob = chi_square_probability(*chi, *df);
    // Comes after the results are set, so they can be used in spite of the error. With msize = 4
    // and 80 pairs, ex is 80 / 16 = 5.0 and is still reported.
    if (*ex <= 5.0)
        return report.error(8,
                            " ** The expected value for each cell is less than or equal to 5.0. MSIZE is too\n"
                            "    large relative to the number of pairs. MSIZE = %16ld\n"
                            "    and number of pairs = %16ld  and expected value = %13.5e",
                            msize, pairs_in_progress.pairs, *ex);
    report.success();
}
