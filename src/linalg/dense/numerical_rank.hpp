// What the singular values and the triangular factor of a matrix tell about its rank.
#pragma once

#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/dense/guarded_arithmetic.hpp"

namespace xel {

// A tolerance that makes no sense counts as the machine precision.
inline double relative_threshold(double tolerance)
{
    return tolerance >= precision && tolerance < 1.0 ? tolerance : precision;
}

// How many singular values, which descend, exceed the tolerance relative to the first.
inline Integer numerical_rank(Integer n, const double sv[], double tolerance)
{
    Integer rank = 0;
    while (rank < n && sv[rank] > relative_threshold(tolerance) * sv[0]) ++rank;
    return rank;
}

// The product of the norms of an upper triangular R and of its inverse, at most out_of_range.
inline double condition_of_triangle(std::ptrdiff_t n, const MatrixView<const double>& r, double norm_of_inverse)
{
    if (norm_of_inverse == out_of_range) return out_of_range;
    const double norm = norm_of_triangle(n, r);
    // The inverse of an infinity would make a small product.
    if (norm == out_of_range || (norm >= 1.0 && norm_of_inverse >= out_of_range / norm)) return out_of_range;
    return norm * norm_of_inverse;
}

}  // namespace xel
