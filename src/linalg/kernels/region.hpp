// The part of a matrix that a kernel touches.
#pragma once

#include <algorithm>
#include <cstddef>

#include "xel/types.h"

namespace xel {

// The elements (i, j) whose diagonal j - i is one of lowest, ..., highest.
struct Region {
    std::ptrdiff_t lowest, highest;

    // Row i holds the columns first, ..., end - 1; none when the two are equal.
    constexpr std::ptrdiff_t first(std::ptrdiff_t i, std::ptrdiff_t columns) const
    {
        return std::clamp<std::ptrdiff_t>(i + lowest, 0, columns);
    }
    constexpr std::ptrdiff_t end(std::ptrdiff_t i, std::ptrdiff_t columns) const
    {
        return std::clamp<std::ptrdiff_t>(i + highest + 1, 0, columns);
    }
    constexpr Region transposed() const { return {-highest, -lowest}; }
    // This region's elements in the indices of the block that begins at (i, j).
    constexpr Region seen_from(std::ptrdiff_t i, std::ptrdiff_t j) const { return {lowest + i - j, highest + i - j}; }
};

// More diagonals than a matrix has, yet adding a row's index can't overflow.
inline constexpr std::ptrdiff_t all_diagonals = PTRDIFF_MAX / 2;

inline constexpr Region nothing{0, -1};
inline constexpr Region whole_matrix{-all_diagonals, all_diagonals};
inline constexpr Region upper_triangle{0, all_diagonals};
inline constexpr Region lower_triangle{-all_diagonals, 0};
inline constexpr Region above_diagonal{1, all_diagonals};
inline constexpr Region below_diagonal{-all_diagonals, -1};
inline constexpr Region upper_hessenberg{-1, all_diagonals};

constexpr Region region_of(MatrixKind kind)
{
    return kind == General         ? whole_matrix
         : kind == UpperTriangular ? upper_triangle
         : kind == LowerTriangular ? lower_triangle
                                   : nothing;
}

}  // namespace xel
