// Chebyshev series through the values of a function at cos(k pi / 24), k = 0 .. 24.
#pragma once

#include "quadrature/chebyshev_tables.hpp"

namespace xel::quadrature {

struct ChebyshevSeries {
    double degree_12[13];  // through every second value
    double degree_24[25];
};

// The first and the last value are given by half. The plain sums of the coefficients times T_0, T_1, ... take the
// values.
ChebyshevSeries interpolate(const double value[25]);

// The series of f on [-1, 1], where f is given by its values at offsets of up to half from the middle of a range.
template <class Function>
ChebyshevSeries chebyshev_series(Function&& f, double half)
{
    double value[25];
    value[0] = 0.5 * f(half);
    value[12] = f(0.0);
    value[24] = 0.5 * f(-half);
    for (int k = 1; k < 12; ++k) {
        const double offset = half * cosines[k];
        value[k] = f(offset);
        value[24 - k] = f(-offset);
    }
    return interpolate(value);
}

}  // namespace xel::quadrature
