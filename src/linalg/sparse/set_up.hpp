// What the functions that prepare a solve share.
#pragma once

#include <initializer_list>

#include "frame/letters.hpp"
#include "xel/types.h"

namespace xel::sparse {

// A condition that a solve is refused for, and the code of it.
struct Refusal {
    bool holds;
    Integer code;
};
inline Integer first_refusal(std::initializer_list<Refusal> refusals)
{
    for (const auto [holds, code] : refusals)
        if (holds) return code;
    return 0;
}

}  // namespace xel::sparse
