// What all solvers of differential equations share: the caller's system, the longest first step, and the largest
// element of a vector.
#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "frame/callers_function.hpp"
#include "xel/d02.h"

namespace xel::ode {

// f(neq, t, y, yp): yp := f(t, y)
using System = CallersFunction<void(Integer, double, const double[], double[])>;

// The longest first step, as a part of the range. Steps double from there while nothing happens. With a round number
// one could end exactly where a supply runs out, after half of the range, say, and rounding errors would decide what f
// is.
inline constexpr double first_part = 0.0097;

// The largest |value(k)|, k < n, or 0. A NaN comes through: the bits of numbers without a sign have the order of the
// numbers, and those of a NaN lie beyond infinity. An error that isn't a number must never pass for a small one.
template <class Value>
double largest_of(std::ptrdiff_t n, Value value)
{
    std::int64_t most = 0;
    for (std::ptrdiff_t k = 0; k < n; ++k) most = std::max(most, std::bit_cast<std::int64_t>(std::fabs(value(k))));
    return std::bit_cast<double>(most);
}

// Long integrations can outrun a counter; the counter stays at the largest Integer then.
inline void count(Integer& counter, Integer more = 1)
{
    if (__builtin_add_overflow(counter, more, &counter)) counter = INT32_MAX;
}

}  // namespace xel::ode
