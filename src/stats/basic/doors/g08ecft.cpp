// g08ecf_f: randomness by triplets.
#include <algorithm>

#include "frame/ifail.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Holds the state of the walk and the number of triplets between calls of g08ecf_f. Samples given
// in pieces cannot be interleaved within a thread.
thread_local TripletCounter triplets_in_progress;

}  // namespace

// Adds the triplets of one piece to the table in ncount, which the caller keeps between pieces,
// and computes the statistic after the last. For a piece that is not the last, ex, chi, df and
// prob come back as zero.
void g08ecf_f(const char* cl, Integer n, const double x[], Integer msize, Integer ncount[], Integer ldc, double* ex,
              double* chi, double* df, double* prob, Integer* ifail, Integer)
{
    const xel::IfailReport report("G08ECF", ifail);
    const Piece piece(cl);
    if (!piece.known) return report.error(1, " ** On entry, CL is not valid : CL = %1.1s", cl);
    if (n < (piece.only() ? 3 : 1))
        return report.error(2, " ** On entry, N.lt.1 or CL = 'S' or 's' and N.lt.3 : N = %16ld", n);
    if (msize <= 1) return report.error(3, " ** On entry, MSIZE.le.1 : MSIZE = %16ld", msize);
    if (ldc < msize)
        return report.error(4, " ** On entry, LDC.lt.MSIZE :\n    LDC = %16ld  and MSIZE = %16ld", ldc, msize);
    // Widened first, so that the products that index three dimensions are formed in
    // std::ptrdiff_t.
    const std::ptrdiff_t step = ldc;
    if (piece.first) {
        triplets_in_progress = {};
        // Clears msize elements of each column; the table has ldc as its step in both higher
        // dimensions, so cell (i, j, k) is at i + ldc * (j + ldc * k).
        for (Integer k = 0; k < msize; ++k)
            for (Integer j = 0; j < msize; ++j) std::fill_n(ncount + step * (j + step * k), msize, 0);
    }
    // The result is a value without a cell, and its sign tells which end of the range it missed;
    // 0.0 means there was none.
    const double misplaced = triplets_in_progress.visit(
        n, x, {msize},
        [&](std::ptrdiff_t i, std::ptrdiff_t j, std::ptrdiff_t k) { ++ncount[i + step * (j + step * k)]; });
    if (misplaced != 0.0)
        return report.error(5,
                            " ** On entry, at least one element of X%s .\n"
                            "    All observations must be between 0.0 and 1.0 inclusive.",
                            misplaced < 0.0 ? ".lt.0.0" : ".gt.1.0");
    *ex = *chi = *df = *prob = 0.0;
    if (!piece.last) return report.success();

    const double size = msize, triplets = static_cast<double>(triplets_in_progress.triplets);
    *ex = triplets / (size * size * size);
    // Reached when the pieces together held fewer than three values; it also keeps a zero ex out
    // of the comparison below.
    if (*ex == 0.0) return report.error(6, " ** No triplets were found because .lt. 3 observations were provided.");
    // The planes of the table are added one at a time to chi, which was set to zero above. With
    // msize = 3 and 270 triplets, ex is 10 and df is 26.
    for (Integer k = 0; k < msize; ++k) *chi += unevenness(msize, msize, ncount + step * step * k, step, *ex);
    *df = size * size * size - 1.0;
    *prob = chi_square_probability(*chi, *df);
    if (*ex <= 5.0)
        return report.error(7,
                            " ** The expected value for each cell is less than or equal to 5.0. MSIZE is too\n"
                            "    large relative to the number of triplets : MSIZE =%16ld\n"
                            "    and number of triplets =%16ld and expected value =%13.5e",
                            msize, triplets_in_progress.triplets, *ex);
    report.success();
}
