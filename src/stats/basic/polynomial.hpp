// Polynomials with few coefficients, the constant one first, by Horner's rule.
#pragma once

#include <cstddef>

namespace xel::stats {

inline double polynomial(std::ptrdiff_t degree, const double c[], double t)
{
    double sum = 0.0;
    for (std::ptrdiff_t k = degree; k >= 0; --k) sum = sum * t + c[k];
    return sum;
}
template <std::size_t N>
double polynomial(const double (&c)[N], double t)
{
    return polynomial(std::ptrdiff_t{N} - 1, c, t);
}

}  // namespace xel::stats
