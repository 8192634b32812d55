// Steps of the iterations that take several vectors at once, since the memory is what they wait for. Sums run from the
// first element to the last.
#pragma once

#include <cstddef>

#include "frame/simd.hpp"
#include "xel/types.h"

namespace xel::sparse {

// elementwise(n, x, y)([=](double x, double& y) { y += alpha * x; }): for each element. The factors are captured by
// value, so that none can be taken for an element.
template <class... T>
auto elementwise(Integer n, T*... vectors)
{
    return [=](auto step) {
        with_wide_vectors(n >= 64, [=] {
            for (std::ptrdiff_t i = 0; i < n; ++i) step(vectors[i]...);
        });
    };
}

// y := x / divisor; y may be x.
inline void copy_divided(Integer n, const double x[], double divisor, double y[])
{
    elementwise(n, x, y)([=](double x, double& y) { y = x / divisor; });
}

// y -= alpha x; returns the product of the new y with z, which may be y.
inline double subtract_and_multiply(Integer n, double alpha, const double x[], double y[], const double z[])
{
    double sum = 0.0;
    for (Integer i = 0; i < n; ++i) {
        y[i] -= alpha * x[i];
        sum += y[i] * z[i];
    }
    return sum;
}

// Two products with the same vector.
struct TwoProducts {
    double with_x, with_y;
};
inline TwoProducts multiply_both(Integer n, const double z[], const double x[], const double y[])
{
    TwoProducts sums{0.0, 0.0};
    for (Integer i = 0; i < n; ++i) {
        sums.with_x += z[i] * x[i];
        sums.with_y += z[i] * y[i];
    }
    return sums;
}

}  // namespace xel::sparse
