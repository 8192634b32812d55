// What the functions that prepare a solve share.
#pragma once

#include <initializer_list>

#include "xel/types.h"

namespace xel::sparse {

// Whether an option, of which the first letter counts, is this capital one or its small form.
inline bool is_letter(const char* option, char capital) { return (*option & ~0x20) == capital; }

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
