// The reflection that takes (alpha, x1, x2) to (beta, 0, 0).
#pragma once

#include "linalg/kernels/reflections.hpp"
#include "xel/types.h"

namespace xel {

template <class T>
T make_reflection(Integer n1, Integer n2, T& alpha, Strided<T> x1, Strided<T> x2, double tolerance)
{
    // With one part empty, this is the ordinary reflection of alpha and the other part.
    if (n1 <= 0) return make_reflection(n2, alpha, x2, tolerance);
    if (n2 <= 0) return make_reflection(n1, alpha, x1, tolerance);

    // Both parts go into one sum, so that the reflection is that of the joined vector and the same
    // scaling suits both.
    ScaledSum squares;
    add_squares(n1, x1, squares);
    add_squares(n2, x2, squares);
    const FoundReflection<T> reflection = find_reflection(alpha, squares, tolerance);
    scale_vector(reflection, n1, x1);
    scale_vector(reflection, n2, x2);
    return reflection.scalar;
}

}  // namespace xel
