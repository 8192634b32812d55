// The machine constants as the library's code uses them.
#pragma once

namespace xel {

inline constexpr double precision = 0x1.004p-53;  // slightly more than half a unit in the last place of 1
inline constexpr double smallest = 0x1p-1022;     // the smallest normalised number; its reciprocal is finite
inline constexpr double largest_double = 0x1.fffffffffffffp1023;
inline constexpr double pi = 3.141592653589793238462643383279503;

}  // namespace xel
