// The Euclidean length of a vector, at the cost of one product for each element in all but extreme cases.
#pragma once

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

inline double length(std::ptrdiff_t n, const double x[])
{
    const double squares = dot(n, x, x);
    // Beyond this range, products were lost. A NaN comes through both ways.
    return squares > 0x1p-900 && squares < 0x1p1000 ? std::sqrt(squares) : norm(n, x);
}

}  // namespace xel::optim
