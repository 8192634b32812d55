// Differences of a series in place.
#pragma once

#include <cstddef>

namespace xel::stats {

// Replaces the first length - lag elements by their differences from those lag places later, and returns how many they
// are. The others stay: they undo the difference.
inline std::ptrdiff_t difference(std::ptrdiff_t length, std::ptrdiff_t lag, double x[])
{
    const std::ptrdiff_t left = length - lag;
    for (std::ptrdiff_t i = 0; i < left; ++i) x[i] = x[i + lag] - x[i];
    return left;
}

}  // namespace xel::stats
