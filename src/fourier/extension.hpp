// Sine and cosine transforms as real transforms of twice the length: the sequence continued oddly or evenly.
// The well-known reduction to the length itself gets every other result from a running sum of n / 2 terms, whose error
// grows with the square root of n; this costs twice as much and stays accurate.
#pragma once

#include <algorithm>
#include <cstddef>

#include "fourier/many_sequences.hpp"

namespace xel::fourier {

// For each of m rows: extend(row, e) writes the continued sequence e of length 2 n, and take(row, z) reads its
// transform z in half-complex storage. Returns false, with nothing called, if there is no memory.
template <class Extend, class Take>
bool transform_extended(Integer m, Integer n, const Extend& extend, const Take& take)
{
    constexpr Integer longest = Integer{1} << 30, elements_together = Integer{1} << 15;
    if (n >= longest) return false;
    const Integer length = 2 * n, rows_together = std::min(m, 1 + elements_together / length);

    Transform transform(Values::real, length, m);
    const Workspace<double> extended(rows_together, length);
    if (!transform || !extended) return false;

    for (std::ptrdiff_t first = 0; first < m; first += rows_together) {
        const std::ptrdiff_t rows = std::min<std::ptrdiff_t>(rows_together, m - first);
        for (std::ptrdiff_t i = 0; i < rows; ++i) extend(first + i, extended + i * length);
        transform.real_to_hermitian(rows, extended, unitary_scale(length));
        for (std::ptrdiff_t i = 0; i < rows; ++i) take(first + i, extended + i * length);
    }
    return true;
}

}  // namespace xel::fourier
