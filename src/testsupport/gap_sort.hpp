// Exchange sort over shrinking gaps. Equal elements keep no order of their own, but always the same one.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

#include "xel/types.h"

namespace xel::testsupport {

// disordered(i, j) tells whether the elements at i < j must change places, which swap(i, j) does.
template <class Disordered, class Swap>
void sort_over_gaps(Integer n, Disordered disordered, Swap swap)
{
    if (n < 2) return;
    for (Integer gap = static_cast<Integer>(std::bit_floor(static_cast<std::uint32_t>(n))); gap > 0; gap /= 2) {
        bool swapped = true;
        for (Integer sweep = 0; sweep < n / gap && swapped; ++sweep) {
            swapped = false;
            for (std::ptrdiff_t i = 0; i + gap < n; ++i)
                if (disordered(i, i + gap)) {
                    swap(i, i + gap);
                    swapped = true;
                }
        }
    }
}

}  // namespace xel::testsupport
