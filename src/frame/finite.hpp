// Infinities, and values that are no numbers: how they are seen, and how they get through to the result.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "xel/types.h"

namespace xel {

inline bool is_finite(double x) { return std::isfinite(x); }
inline bool is_finite(Complex z) { return std::isfinite(z.re) && std::isfinite(z.im); }

template <class T>
bool all_finite(std::ptrdiff_t n, const T x[])
{
    return std::all_of(x, x + n, [](T element) { return is_finite(element); });
}

// The larger one, or a NaN if there is one; std::max drops some of them.
inline double larger(double a, double b) { return a < b || b != b ? b : a; }

}  // namespace xel
