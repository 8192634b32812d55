// What the checks of callers' derivatives share.
#pragma once

#include <algorithm>
#include <cstddef>

#include "xel/types.h"

namespace xel {

// Two orthogonal directions, the same at each call: b without a zero element, a zero for n = 1.
inline void test_directions(Integer n, double a[], double b[])
{
    // A sequence that stays between 0.1 and 1 and does not repeat itself.
    double u = 0.5726, squares = 0.0, products = 0.0;
    for (Integer k = 0; k < n; ++k) {
        b[k] = u;
        a[k] = (1.0 - u) * (1.0 - u);
        squares += u * u;
        products += u * a[k];
        u *= u;
        if (u < 0.1) u += 0.88;
    }
    const double ratio = squares / products;
    for (Integer k = 0; k < n; ++k) a[k] = (b[k] - ratio * a[k]) / (1.0 + ratio);
    if (n == 1) a[0] = 0.0;
}

// g := 2 J' f, the gradient of f' f. Every element of J counts: one that is not a number shows in g.
inline void gradient_of_squares(Integer m, Integer n, const double f[], const double jacobian[], Integer stride,
                                double g[])
{
    if (n <= 0) return;
    std::fill_n(g, n, 0.0);
    for (std::ptrdiff_t i = 0; i < m; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) g[j] += f[i] * jacobian[i * stride + j];
    for (Integer j = 0; j < n; ++j) g[j] *= 2.0;
}

}  // namespace xel
