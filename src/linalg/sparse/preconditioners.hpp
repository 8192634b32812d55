// Solutions with the preconditioners: incomplete factors, and what is made of the matrix itself. The vectors y, x and
// scratch have n elements each and are different arrays.
#pragma once

#include "xel/types.h"

namespace xel::sparse {

// Factors L D U of a matrix whose rows p[k] and columns q[k] were eliminated in this order. Row k has the entries from
// start[k] on, up to those of the next row: its part of L, the reciprocal of D, with the number diagonal[k], and its
// part of U.
struct IncompleteLu {
    Integer n;
    const double* a;
    const Integer *column, *start, *diagonal, *p, *q;

    void solve(const double y[], double x[], double scratch[]) const;
    void solve_transposed(const double y[], double x[], double scratch[]) const;
    // Whether all is in place in arrays of la elements, so that solving touches nothing else.
    bool is_intact(Integer la, const Integer row[], Integer seen[]) const;
};

// Factors L D L' of a symmetric matrix whose rows and columns p[k] were eliminated in this order. The last entry of a
// row is the reciprocal of D.
struct CholeskyFactor {
    Integer n;
    const double* a;
    const Integer *column, *start, *p;

    void solve(const double y[], double x[], double scratch[]) const;
    bool is_intact(Integer la, const Integer row[], Integer seen[]) const;
};

// Symmetric successive over-relaxation with the entries of the matrix itself. Its diagonal has no zeros, and their
// reciprocals are given.
struct Relaxation {
    Integer n;
    const double* a;
    const Integer *column, *start;
    const double* reciprocals;
    double omega;

    // Where the whole matrix is listed, and its diagonal elements have these numbers.
    void solve(const Integer diagonal[], const double y[], double x[]) const;
    void solve_transposed(const Integer diagonal[], const double y[], double x[]) const;
    // Where the listed matrix is the lower triangle.
    void solve_symmetric(const double y[], double x[]) const;

private:
    template <class Diagonal>
    void solve_lower(Diagonal diagonal, const double y[], double x[]) const;
};

}  // namespace xel::sparse
