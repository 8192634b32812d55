// g08edf_f: randomness by gaps.
#include <algorithm>
#include <cmath>

#include "frame/ifail.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Carries an unfinished gap, and whether a value was unordered, from one piece to the next. The
// first piece of a new sample resets it, so a thread must finish one sample before it starts
// another.
thread_local GapCounter gap_in_progress;

}  // namespace

// Adds the gaps of one piece to ngaps and ncount, and compares the classes with their expected
// counts after the last. The caller must keep ngaps and ncount between pieces and pass the same
// interval and maxg again.
void g08edf_f(const char* cl, Integer n, const double x[], Integer m, Integer maxg, double rlo, double rup,
              double totlen, Integer* ngaps, Integer ncount[], double ex[], double* chi, double* df, double* prob,
              Integer* ifail, Integer)
{
    const xel::IfailReport report("G08EDF", ifail);
    const Piece piece(cl);
    if (!piece.known) return report.error(1, " ** On entry, CL is not valid : CL = %1.1s", cl);
    if (n < 1) return report.error(2, " ** On entry, N.lt.1 : N = %16ld", n);
    if (piece.only() && m > n)
        return report.error(3, " ** On entry, with CL = 'S' or 's' , M.gt.N :\n    M = %16ld  and N = %16ld", m, n);
    if (maxg < 2) return report.error(4, " ** On entry, MAXG.lt.1 : MAXG =%16ld", maxg);
    if (piece.only() && maxg > n)
        return report.error(4, " ** On entry, with CL = 'S' or 's', MAXG.gt.N :\n    MAXG = %16ld  and N = %16ld", maxg,
                            n);
    // The three tests of the interval are negated comparisons, so NaN limits or lengths fail them
    // as well.
    if (!(rlo < rup)) return report.error(5, " ** On entry, RLO.ge.RUP : RLO = %13.5e and RUP = %13.5e", rlo, rup);
    if (!(totlen > 0.0)) return report.error(5, " ** On entry, TOTLEN.le.0.0 : TOTLEN = %13.5e", totlen);
    if (!(rup - rlo < totlen))
        return report.error(5,
                            " ** On entry, (RUP - RLO).ge.TOTLEN.\n"
                            "    RLO = %13.5e RUP = %13.5e  and TOTLEN = %13.5e",
                            rlo, rup, totlen);
    if (piece.first) {
        gap_in_progress = {};
        *ngaps = 0;
        std::fill_n(ncount, maxg, 0);
    }
    gap_in_progress.count(n, x, rlo, rup, m, maxg, *ngaps, ncount);
    if (!piece.last) return report.success();
    // Without gaps the expected counts would be zero in every class, so this is settled before
    // they are computed.
    if (*ngaps == 0) return report.error(6, " ** No gaps were found. Larger N or a wider interval required.");

    expect_gaps(*ngaps, (rup - rlo) / totlen, maxg, ex);
    const FrequencyComparison comparison = compare_frequencies(maxg, ncount, ex, nullptr);
    *chi = gap_in_progress.unordered ? std::nan("") : comparison.chi_square;
    // Returns before df and prob are written; ex is filled, so the caller can look at the class
    // named.
    if (comparison.impossible != 0)
        return report.error(7,
                            " ** The expected frequency in class %16ld equals zero.\n"
                            "    The value of (RUP-RLO)/TOTLEN may be too close to 0.0 or 1.0.\n"
                            "    or MAXG is too large relative to the number of gaps found.",
                            comparison.impossible);
    *df = maxg - 1.0;
    *prob = chi_square_probability(*chi, *df);
    // Tested before the number of gaps, so error 9 hides error 8 when both apply. The results are
    // set by now for either of them.
    if (comparison.rare != 0)
        return report.error(9, " ** %16ld classes have expected frequenciesless than one.", comparison.rare);
    if (*ngaps < m) return report.error(8, " ** Only %16ld gaps were found but %16ld were requested.", *ngaps, m);
    report.success();
}
