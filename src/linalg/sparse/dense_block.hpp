// LU factorisation with partial pivoting of a dense block whose columns may depend on each other.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "xel/types.h"

namespace xel::sparse {

// block, by columns, := its factors: U, and below it the multipliers with their sign for addition. Columns that have no
// element above drop left when their turn comes go to the end. Returns the rank; both orders follow the exchanges.
inline Integer factorise_dense(Integer rows, Integer columns, double* block, Integer row_order[],
                               Integer column_order[], double drop)
{
    const auto column = [&](Integer j) { return block + std::ptrdiff_t{j} * rows; };
    Integer end = columns, k = 0;  // columns from end on are set aside
    while (k < end && k < rows) {
        double* const a = column(k);
        Integer pivot = k;
        for (Integer i = k + 1; i < rows; ++i)
            if (std::fabs(a[i]) > std::fabs(a[pivot])) pivot = i;
        if (std::fabs(a[pivot]) <= drop) {
            double* const last = column(--end);
            std::swap(column_order[k], column_order[end]);
            std::swap_ranges(a, a + k, last);
            if (end != k) std::copy(last + k, last + rows, a + k);
            std::fill(last + k, last + rows, 0.0);
            continue;
        }
        if (pivot != k) {
            std::swap(row_order[k], row_order[pivot]);
            for (Integer j = 0; j < end; ++j) std::swap(column(j)[k], column(j)[pivot]);
        }
        const double factor = -1.0 / a[k];
        for (Integer i = k + 1; i < rows; ++i) a[i] *= factor;
        for (Integer j = k + 1; j < end; ++j) {
            double* const b = column(j);
            const double u = b[k];
            if (u == 0.0) continue;
            for (Integer i = k + 1; i < rows; ++i) b[i] += u * a[i];
        }
        ++k;
    }
    return k;
}

}  // namespace xel::sparse
