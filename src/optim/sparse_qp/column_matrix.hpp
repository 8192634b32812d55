// The rows A x - s = 0 of a sparse problem. Variables 0 to n - 1 are its columns, n to n + m - 1 the slacks of its
// rows, whose columns are those of -I.
#pragma once

#include <cmath>

#include "xel/types.h"

namespace xel::optim::sparse {

// First: the number of the first row and of the first element, which is 1 in the arrays of some callers.
template <Integer First>
struct ColumnsFrom {
    Integer m, n;
    double* value;
    Integer* row;
    Integer* start;  // n + 1 of them: column j has the elements from start[j] to start[j + 1] - 1

    Integer elements() const { return start[n] - First; }
    Integer variables() const { return n + m; }
    Integer count(Integer j) const { return j < n ? start[j + 1] - start[j] : 1; }

    // visit(row, element) for those of a column of [A -I].
    template <class Visit>
    void each(Integer j, Visit&& visit) const
    {
        if (j >= n) return static_cast<void>(visit(j - n, -1.0));
        for (Integer k = start[j] - First; k < start[j + 1] - First; ++k) visit(row[k] - First, value[k]);
    }
    double times(Integer j, const double y[]) const
    {
        if (j >= n) return -y[j - n];
        double sum = 0.0;
        for (Integer k = start[j] - First; k < start[j + 1] - First; ++k) sum += value[k] * y[row[k] - First];
        return sum;
    }
    // How large the terms of that sum are together, beside another one.
    double size_of_terms(Integer j, const double y[], double other = 0.0) const
    {
        each(j, [&](Integer i, double element) { other += std::fabs(element * y[i]); });
        return other;
    }
};
using ColumnMatrix = ColumnsFrom<0>;

// A matrix in arrays of a caller's, which stay as they are.
inline ColumnsFrom<1> columns_in(Integer m, Integer n, const double value[], const Integer row[], const Integer start[])
{
    return {m, n, const_cast<double*>(value), const_cast<Integer*>(row), const_cast<Integer*>(start)};
}

}  // namespace xel::optim::sparse
