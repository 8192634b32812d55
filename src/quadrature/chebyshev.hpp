// Chebyshev series through the values of a function at cos(k pi / 24), k = 0 .. 24.
#pragma once

#include <algorithm>

#include "quadrature/chebyshev_tables.hpp"

namespace xel::quadrature {

struct ChebyshevSeries {
    double degree_12[13];  // through every second value
    double degree_24[25];
};

// The first and the last value are given by half. The plain sums of the coefficients times T_0, T_1, ... take the
// values.
ChebyshevSeries interpolate(const double value[25]);

// The series on [begin, end], taken as [-1, 1], of a function that gets x and its offset from the middle. x never lies
// beyond the ends, not even by a rounding error: the integrand may have no value there.
template <class Function>
ChebyshevSeries chebyshev_series(Function&& f, double begin, double end)
{
    const double middle = 0.5 * (end + begin), half = 0.5 * (end - begin);
    const double lowest = std::min(begin, end), highest = std::max(begin, end);
    const auto at = [&](double offset) { return f(std::clamp(middle + offset, lowest, highest), offset); };
    double value[25];
    value[0] = 0.5 * at(half);
    value[12] = at(0.0);
    value[24] = 0.5 * at(-half);
    for (int k = 1; k < 12; ++k) {
        const double offset = half * cosines[k];
        value[k] = at(offset);
        value[24 - k] = at(-offset);
    }
    return interpolate(value);
}

}  // namespace xel::quadrature
