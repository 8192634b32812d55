// Random rotations, indices and permutations.
#pragma once

#include <cmath>

#include "linalg/kernels/rotations.hpp"
#include "testsupport/random_numbers.hpp"

namespace xel::testsupport {

inline Rotation<double> random_rotation(Integer seed[])
{
    const double x = next_real(2, seed), y = next_real(2, seed), size = std::sqrt(x * x + y * y);
    return {x / size, y / size};
}

// Draws until the result differs from the first one. Some seeds give the same for ever (all zero, or even ones in
// time): then it is a neighbour of the first one.
template <class Draw>
Integer draw_another(Integer first, Draw draw)
{
    for (int tries = 0; tries < 1000; ++tries)
        if (const Integer other = draw(); other != first) return other;
    return first == 0 ? 1 : first - 1;
}

}  // namespace xel::testsupport
