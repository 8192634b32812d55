// Scales of rows and columns that bring the elements of a sparse matrix near 1: geometric means of each row's and column's
// extremes, by turns.
#pragma once

#include "optim/sparse_qp/crash.hpp"

namespace xel::optim::sparse {

struct ScalingRange {  // leading rows and columns that are nonlinear are left alone
    Integer first_row = 0, first_column = 0;
    Integer jacobian_columns = 0, jacobian_rows = 0;  // where elements up to 0.01 don't count
};

// scale: n + m elements. The scaled problem has a c / r for an element a in a column with the scale c and a row with r,
// and x / c and s / r for the variables. rmin and rmax: m elements each.
void find_scales(const ColumnMatrix& a, const RowKind kind[], const double lower[], const double upper[],
                 double infinity, double tolerance, const ScalingRange& range, double scale[], double rmin[],
                 double rmax[], SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
