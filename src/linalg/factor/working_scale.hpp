// The power of two that suits a matrix; it changes no digits.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/region.hpp"

namespace xel {

// The power of two that takes a matrix with this largest element to where the squares and the rounding errors of its
// elements are in range as well. 1 if the matrix is there already, and for a zero, an infinity or a NaN. Its reciprocal
// is exact.
inline double working_scale(double largest_element)
{
    if (largest_element > 0x1p-300 && largest_element < 0x1p400) return 1.0;
    if (!(largest_element > 0.0 && std::isfinite(largest_element))) return 1.0;
    return std::ldexp(1.0, std::clamp(-std::ilogb(largest_element), -1000, 1000));
}

// Multiplies the given part of a matrix; a factor of 1 leaves even NaNs alone.
template <class T>
void scale_matrix(Region region, std::ptrdiff_t rows, std::ptrdiff_t columns, double factor, const MatrixView<T>& a)
{
    if (factor == 1.0) return;
    // The elements are walked along the memory.
    if (a.across > a.down) return scale_matrix(region.transposed(), columns, rows, factor, a.transposed());
    for (std::ptrdiff_t i = 0; i < rows; ++i)
        for (std::ptrdiff_t j = region.first(i, columns), end = region.end(i, columns); j < end; ++j)
            a(i, j) = a(i, j) * factor;
}

}  // namespace xel
