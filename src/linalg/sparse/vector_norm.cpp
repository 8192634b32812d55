#include "linalg/sparse/vector_norm.hpp"

#include <bit>
#include <cmath>
#include <cstdint>

#include "frame/simd.hpp"
#include "linalg/kernels/rotations.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::sparse {

double largest_magnitude(Integer n, const double x[])
{
    // The bits of positive numbers are ordered as the numbers are, and those of NaNs come after infinity.
    std::int64_t most = 0;
    with_wide_vectors(n >= 16, [&] {
        std::int64_t largest = 0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const auto bits = std::bit_cast<std::int64_t>(std::fabs(x[i]));
            largest = bits > largest ? bits : largest;
        }
        most = largest;
    });
    return std::bit_cast<double>(most);
}

double two_norm(Integer n, const double x[])
{
    const double square = dot(n, x, x);
    if (is_safe(square)) return std::sqrt(square);
    // What is out of range must not look like a number that a tolerance can be met by.
    const double size = norm(n, x);
    return size == out_of_range ? HUGE_VAL : size;
}

double VectorNorm::operator()(Integer n, const double x[]) const
{
    switch (number) {
        case largest:
            return largest_magnitude(n, x);
        case two:
            return two_norm(n, x);
        case weighted + sum: {
            double total = 0.0;
            for (Integer i = 0; i < n; ++i) total += std::fabs(x[i] * weights[i]);
            return total;
        }
        case weighted + largest: {
            double most = 0.0;
            for (Integer i = 0; i < n; ++i)
                if (const double size = std::fabs(x[i] * weights[i]); !(size <= most) && !std::isnan(most)) most = size;
            return most;
        }
        default:
            if (number < largest) return absolute_sum(n, x);
            ScaledSum squares;
            for (Integer i = 0; i < n; ++i) squares.add(x[i] * weights[i]);
            return squares.scale < out_of_range ? squares.norm() : HUGE_VAL;
    }
}

}  // namespace xel::sparse
