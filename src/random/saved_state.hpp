// The saved form of a generator: the state's upper 59 bits in digits of 12 bits, then the carried values.
// The first element of each array is a check on what follows it.
#pragma once

#include <cstdint>
#include <numeric>

#include "random/generator.hpp"
#include "xel/types.h"

namespace xel::random {

inline std::int64_t check_sum(const Integer istate[9])
{
    return std::accumulate(istate + 1, istate + 9, std::int64_t{0});
}

inline double check_value(std::int64_t sum, const double xstate[4])
{
    return sum / 4096.0 + xstate[1] + xstate[2] + xstate[3];
}

// save and restore work on the pieces and the carried values, which follow the checks.
inline void save(const Generator& generator, Integer* pieces, double* values)
{
    // States are even.
    std::uint64_t half = generator.last_state() / 2;
    for (int i = 5; i-- > 0; half >>= 12) pieces[i] = half & 0xfff;
    Integer spare = generator.spare[0];
    for (int i = 8; i-- > 5; spare /= 4096) pieces[i] = spare % 4096;

    values[0] = generator.carried_normal;
    values[1] = generator.carried_uniform;
    values[2] = generator.carried_gamma;
}

inline void restore(Generator& generator, const Integer* pieces, const double* values)
{
    // Unsigned, so that pieces of any size and sign wrap around.
    const auto join = [](const Integer* first, const Integer* last) {
        return std::accumulate(first, last, std::uint64_t{0}, [](std::uint64_t value, Integer piece) {
            return (value << 12) + static_cast<std::uint64_t>(piece);
        });
    };
    generator.start(2 * join(pieces, pieces + 5));
    generator.spare[0] = static_cast<Integer>(join(pieces + 5, pieces + 8));
    generator.carried_normal = values[0];
    generator.carried_uniform = values[1];
    generator.carried_gamma = values[2];
}

}  // namespace xel::random
