// The largest magnitude among the eigenvalues of a symmetric tridiagonal matrix that grows by one row at a time, as the
// symmetric solvers bring it about.
#pragma once

#include "xel/types.h"

namespace xel::sparse {

// How many eigenvalues lie below x: of the matrix of order m with the diagonal d and the squares e2 beside it.
Integer count_eigenvalues_below(Integer m, double least_pivot, const double d[], const double e2[], double x);

struct SpectralEstimate {
    // The values are those that callers get.
    enum class Mode : Integer {
        given_up = -1,  // the estimate fell below an earlier one
        done = 0,
        bound = 1,     // a bound from the rows seen so far
        bisection = 2  // the eigenvalue itself
    };

    // The results. its counts the updates, of bisection only.
    Mode mode;
    Integer its;
    double sigmax, sigerr;

    // Begins with the first row. d will hold the diagonal, limit + 1 elements; e2 the squares beside it, limit
    // elements.
    void start(Mode as, Integer limit, double tolerance, double first, double d[]);
    // The next diagonal element, and the one that joins it to the last.
    void update(double diagonal, double beside, double d[], double e2[]);
    bool is_running() const { return mode == Mode::bound || mode == Mode::bisection; }

    Integer limit;
    double tolerance, narrow;      // relative to the bounds: where a bracket is narrow enough
    double low, high;              // approach the smallest and the largest eigenvalue from inside
    double least, most, farthest;  // Gershgorin's bounds, and the larger magnitude of them
    double before, before_that;    // the last estimates
    double last, last_beside;      // the last row

private:
    void accept(double largest, double outside);
};

}  // namespace xel::sparse
