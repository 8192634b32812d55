// Copies between arrays in any arrangement: contiguous, transposed, reversed.
#pragma once

#include <cstddef>

namespace xel::fourier {

// Element (i, j) is at[i * down + j * across].
template <class T>
struct Grid {
    T* at;
    std::ptrdiff_t down, across;

    operator Grid<const T>() const { return {at, down, across}; }
    Grid transposed() const { return {at, across, down}; }
    T* operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return at + (i * down + j * across); }
};

// to = scale * from; they must not overlap.
void copy(std::ptrdiff_t rows, std::ptrdiff_t columns, const Grid<const double>& from, const Grid<double>& to,
          double scale = 1.0);

}  // namespace xel::fourier
