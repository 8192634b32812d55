// Checks of callers' derivatives against differences along two directions.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/types.h"

namespace xel::optim {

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

// The outcomes: XE_NOERROR, XE_DERIV_ERRORS, or XE_USER_STOP when evaluate returned false.

// Calls compare(v, x + h v, h) for either direction v, but for one that is zero. work has room for 3 n elements.
template <class Compare>
Integer along_test_directions(Integer n, const double x[], double work[], Compare compare)
{
    const std::ptrdiff_t size = n;
    double *const first = work, *const second = work + size, *const point = second + size;
    test_directions(n, first, second);
    const double h = std::sqrt(precision);
    for (const double* const v : {first, second}) {
        if (n == 1 && v == first) continue;
        for (std::ptrdiff_t j = 0; j < size; ++j) point[j] = x[j] + h * v[j];
        if (const Integer code = compare(v, point, h); code != XE_NOERROR) return code;
    }
    return XE_NOERROR;
}

// Checks the gradient g of a function with the value f at x, given evaluate(point, value).
template <class Evaluate>
Integer check_slopes(Integer n, const double x[], double f, const double g[], double work[], Evaluate evaluate)
{
    bool agrees = true;
    const Integer code = along_test_directions(n, x, work, [&](const double v[], const double point[], double h) {
        double value = 0.0;
        if (!evaluate(point, value)) return XE_USER_STOP;
        const double slope = dot(n, v, g), error = (value - f) / h - slope;
        agrees = agrees && error * error < h * (1.0 + slope * slope);
        return XE_NOERROR;
    });
    return code == XE_NOERROR && !agrees ? XE_DERIV_ERRORS : code;
}

}  // namespace xel::optim
