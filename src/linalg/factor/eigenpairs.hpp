// What the symmetric eigenvalue iterations do with the columns that become the eigenvectors.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/rotation_sequences.hpp"

namespace xel {

// Applies count rotations to the columns (0, 1), ..., (count - 1, count) of z, in ascending or in descending order.
template <class T>
void rotate_neighbours(SequenceOption direction, std::ptrdiff_t rows, Integer count, const double c[], const double s[],
                       const MatrixView<T>& z)
{
    const RotationSequence<double> sequence{VariablePivot, direction, 1, count + 1, c, s, true};
    if (z.across == 1) rotate_columns(sequence, rows, count + 1, z.first, z.down);
    else rotate_rows(sequence, count + 1, rows, z.first, z.across);
}

// How many columns are treated in one walk over the rows, as the memory lies.
inline constexpr Integer columns_together = 64;

// Brings the eigenvalues into ascending order by exchanges, and the first columns of z with them. Of equal ones the
// first is taken.
template <class T>
void sort_eigenpairs(Integer n, double d[], std::ptrdiff_t rows, const MatrixView<T>& z)
{
    for (Integer first = 0; first < n; first += columns_together) {
        const Integer end = std::min(n, first + columns_together);
        Integer partner[columns_together];
        bool sorted = true;
        for (Integer i = first; i < end; ++i) {
            const Integer smallest = static_cast<Integer>(std::min_element(d + i, d + n) - d);
            partner[i - first] = smallest;
            sorted = sorted && smallest == i;
            std::swap(d[i], d[smallest]);
        }
        if (sorted) continue;
        for (std::ptrdiff_t row = 0; row < rows; ++row)
            for (Integer i = first; i < end; ++i) std::swap(z(row, i), z(row, partner[i - first]));
    }
}

// Turns the columns whose first element of largest size is negative.
inline void make_largest_positive(Integer n, const MatrixView<double>& z)
{
    for (Integer first = 0; first < n; first += columns_together) {
        const Integer count = std::min(n - first, columns_together);
        double largest[columns_together] = {};
        for (Integer row = 0; row < n; ++row)
            for (Integer j = 0; j < count; ++j) {
                const double element = z(row, first + j);
                if (std::fabs(element) > std::fabs(largest[j])) largest[j] = element;
            }
        for (Integer row = 0; row < n; ++row)
            for (Integer j = 0; j < count; ++j)
                if (largest[j] < 0.0) z(row, first + j) = -z(row, first + j);
    }
}

}  // namespace xel
