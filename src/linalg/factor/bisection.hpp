// Eigenvalues of a symmetric tridiagonal matrix by bisection.
#pragma once

#include "xel/types.h"

namespace xel {

// What tells how many eigenvalues do not exceed a number.
struct SturmSequence {
    Integer n;
    const double *d, *squares;  // the diagonal, and the squares of the elements beside it
    double least_pivot;         // a negative pivot that stands in for smaller ones
    double scale = 1.0;         // of d; the other members are scaled already

    void count(Integer points, const double x[], Integer counts[]) const;
};

struct BisectionTolerance {
    double absolute, relative;
};

// Intervals with the numbers of eigenvalues up to their ends, and the points where they are to be divided.
struct BisectionIntervals {
    Integer size, capacity;
    double *lower, *upper, *point;
    Integer *below, *up_to;

    void halve(Integer first);
};

// Divides the intervals, those included that this brings about, until each is narrow or without eigenvalues, but steps
// times at most. Intervals that need no more go to the front. Returns how many are left, or -1 when there is no room.
Integer isolate_eigenvalues(const SturmSequence& matrix, const BisectionTolerance& tolerance, Integer steps,
                            BisectionIntervals& intervals);

// Draws each interval together around a place with as many eigenvalues below it as its target says. Targets move with
// their intervals.
Integer approach_targets(const SturmSequence& matrix, const BisectionTolerance& tolerance, Integer steps,
                         BisectionIntervals& intervals, Integer targets[]);

// ---- The eigenvalues of a whole matrix ----

struct WantedEigenvalues {
    enum Choice { all, between, by_index } choice;
    double lower, upper;  // the eigenvalues above lower and up to upper
    Integer first, last;  // the numbers of the wanted eigenvalues, counted from 1 in ascending order
};

struct FoundEigenvalues {
    Integer count, blocks;
    double* value;
    Integer* block;         // the block of each value, from 1 on; negative where the interval did not become narrow
    Integer* end_of_block;  // the last row of each block, counted from 1

    void sort();
};

// Finds the wanted eigenvalues, block by block of a matrix that splits, each as accurate as asked (or to the precision
// of its block if that isn't positive). Returns 1 if an interval stayed wide, plus 2 if some were not found, or 4 when
// nothing can be counted, as with infinities and NaNs. work and counts are scratch for 4 n and 2 n numbers.
Integer find_by_bisection(WantedEigenvalues wanted, Integer n, const double d[], const double e[], double accuracy,
                          FoundEigenvalues& found, double work[], Integer counts[]);

}  // namespace xel
