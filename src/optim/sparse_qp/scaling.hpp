// Scales of rows and columns that bring the elements of a sparse matrix near 1: geometric means of each row's and
// column's extremes, by turns.
#pragma once

#include <span>

#include "optim/sparse_qp/crash.hpp"

namespace xel::optim::sparse {

struct ScalingRange {  // leading rows and columns that are nonlinear are left alone
    Integer first_row = 0, first_column = 0;
    Integer jacobian_columns = 0, jacobian_rows = 0;  // where elements up to 0.01 don't count
};

struct ScalingProblem {
    const ColumnMatrix& a;
    const RowKind* kind;
    const double *lower, *upper;
    double infinity, tolerance;
    ScalingRange range = {};
    std::span<const double> slope = {};  // what the first variables do in a function, which counts as one more row

    bool is_fixed(Integer j) const { return lower[j] == upper[j]; }
};

struct ScalingWork {
    double* unit;         // n + m + 1 elements
    double *rmin, *rmax;  // m + 1
};

// Whether any element is nothing beside the largest of its row. largest: m elements.
bool may_have_errors(const ScalingProblem& problem, double largest[]);

// An element that is nothing beside others of its column, and in units that suit all rows, tells no scale: it may be
// what rounding errors have left of a 0. With a Jacobian in the range all elements do, since derivatives may truly be
// as small where a run begins.
// scale: n + m elements. The scaled problem has a c / r for an element a in a column with the scale c and a row with r,
// and x / c and s / r for the variables.
void find_scales(const ScalingProblem& problem, double scale[], const ScalingWork& work, SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
