// Products of a sparse matrix with a vector. An element of the result is summed up in the order in which the entries
// are listed, whatever that is.
#pragma once

#include <algorithm>

#include "xel/types.h"

namespace xel::sparse {

// A list of entries that is only read.
struct Entries {
    Integer n, nnz;
    const double* a;
    const Integer *row, *column;
};

// y := A x. An element stays in a register for as long as its row goes on.
inline void multiply(const Entries& matrix, const double x[], double y[])
{
    const auto [n, nnz, a, row, column] = matrix;
    std::fill(y, y + n, 0.0);
    for (Integer k = 0; k < nnz;) {
        const Integer i = row[k];
        double sum = y[i - 1];
        do {
            sum += a[k] * x[column[k] - 1];
            ++k;
        } while (k < nnz && row[k] == i);
        y[i - 1] = sum;
    }
}

// y := A' x
inline void multiply_transposed(const Entries& matrix, const double x[], double y[])
{
    const auto [n, nnz, a, row, column] = matrix;
    std::fill(y, y + n, 0.0);
    for (Integer k = 0; k < nnz; ++k) y[column[k] - 1] += a[k] * x[row[k] - 1];
}

// y := A x, where the lower triangle of a symmetric matrix is listed.
inline void multiply_symmetric(const Entries& matrix, const double x[], double y[])
{
    const auto [n, nnz, a, row, column] = matrix;
    std::fill(y, y + n, 0.0);
    for (Integer k = 0; k < nnz;) {
        const Integer i = row[k];
        const double x_i = x[i - 1];
        double sum = y[i - 1];
        do {
            const Integer j = column[k];
            sum += a[k] * x[j - 1];
            if (j != i) y[j - 1] += a[k] * x_i;
            ++k;
        } while (k < nnz && row[k] == i);
        y[i - 1] = sum;
    }
}

}  // namespace xel::sparse
