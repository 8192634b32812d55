// Wider registers for the vector functions that callers also use on long vectors.
#pragma once

#include <cstddef>

#include "frame/simd.hpp"

namespace xel {

// Runs body, which captures by value. Short vectors don't pay for the choice: only a copy of the captured values has an
// address, so theirs stay in registers.
template <class Body>
void by_length(std::ptrdiff_t n, Body body)
{
    if (n < 64) body();
    else with_wide_vectors(true, Body(body));
}

}  // namespace xel
