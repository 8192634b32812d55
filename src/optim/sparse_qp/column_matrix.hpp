// The rows A x - s = 0 of a sparse problem. Variables 0 to n - 1 are its columns, n to n + m - 1 the slacks of its rows,
// whose columns are those of -I.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::optim::sparse {

struct ColumnMatrix {
    Integer m, n;
    double* value;
    Integer* row;    // from 0
    Integer* start;  // n + 1 of them: column j has the elements from start[j] to start[j + 1] - 1

    Integer elements() const { return start[n]; }
    Integer variables() const { return n + m; }
    Integer count(Integer j) const { return j < n ? start[j + 1] - start[j] : 1; }

    // visit(row, element) for those of a column of [A -I].
    template <class Visit>
    void each(Integer j, Visit&& visit) const
    {
        if (j >= n) return static_cast<void>(visit(j - n, -1.0));
        for (Integer k = start[j]; k < start[j + 1]; ++k) visit(row[k], value[k]);
    }
    double times(Integer j, const double y[]) const
    {
        if (j >= n) return -y[j - n];
        double sum = 0.0;
        for (Integer k = start[j]; k < start[j + 1]; ++k) sum += value[k] * y[row[k]];
        return sum;
    }
};

}  // namespace xel::optim::sparse
