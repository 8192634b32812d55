// f08jjz: bisection of many intervals of the spectrum of a symmetric tridiagonal matrix.
#include "linalg/factor/bisection.hpp"
#include "xel/internal/f08.h"

// Serves three tasks on a set of intervals, chosen by ijob: 1 counts the eigenvalues in them, 2
// isolates eigenvalues and 3 approaches the targets in nval. All three share one Sturm sequence
// and work in the caller's arrays.
void f08jjz(Integer ijob, Integer nitmax, Integer n, Integer mmax, Integer minp, Integer, double abstol, double reltol,
            double pivmin, const double d[], const double[], const double e2[], Integer nval[], double ab[], double c[],
            Integer* mout, Integer nab[], double[], Integer[], Integer* info)
{
    *info = 0;
    if (ijob < 1 || ijob > 3) {
        *info = -1;
        return;
    }
    const xel::SturmSequence matrix{n, d, e2, pivmin};
    // ab and nab each hold two columns of mmax elements: with mmax = 4, the first interval runs
    // from ab[0] to ab[4].
    xel::BisectionIntervals intervals{minp, mmax, ab, ab + mmax, c, nab, nab + mmax};
    if (ijob == 1) {
        matrix.count(minp, intervals.lower, intervals.below);
        matrix.count(minp, intervals.upper, intervals.up_to);
        *mout = 0;
        // An interval with 2 eigenvalues below its lower end and 5 up to its upper end adds 3.
        for (Integer j = 0; j < minp; ++j) *mout += intervals.up_to[j] - intervals.below[j];
        return;
    }
    const xel::BisectionTolerance tolerance{abstol, reltol};
    const Integer left = ijob == 2 ? xel::isolate_eigenvalues(matrix, tolerance, nitmax, intervals)
                                   : xel::approach_targets(matrix, tolerance, nitmax, intervals, nval);
    // A negative result is reported as mmax + 1, and mout is left as it was.
    if (left < 0) {
        *info = mmax + 1;
        return;
    }
    *info = left;
    *mout = intervals.size;
}
