// A random permutation.
#pragma once

#include <algorithm>
#include <utility>

#include "random/generator.hpp"

namespace xel::random {

inline void shuffle(Generator& generator, Integer index[], Integer n)
{
    for (Integer i = 1; i < n; ++i) {
        const double choices = i + 1.0;
        // Drawn from 0 to i, with i itself included, so that an element may stay put; leaving i
        // out would make some orders impossible.
        const Integer k = std::min(i, static_cast<Integer>(choices * generator.next()));
        std::swap(index[k], index[i]);
    }
}

}  // namespace xel::random
