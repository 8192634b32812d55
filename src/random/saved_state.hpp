// The saved form of a generator: the state's upper 59 bits in digits of 12 bits, then the carried values.
// The first element of each array is a check on what follows it.
#pragma once

#include <cstdint>
#include <numeric>

#include "xel/types.h"

namespace xel {

inline std::int64_t check_sum(const Integer istate[9])
{
    return std::accumulate(istate + 1, istate + 9, std::int64_t{0});
}

inline double check_value(std::int64_t sum, const double xstate[4])
{
    return sum / 4096.0 + xstate[1] + xstate[2] + xstate[3];
}

}  // namespace xel
