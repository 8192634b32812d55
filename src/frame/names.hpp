// Looking up a constant by its name.
#pragma once

#include <cstddef>
#include <cstring>

#include "xel/types.h"

namespace xel {

struct NamedValue {
    const char* name;
    Integer value;
};

inline constexpr Integer unknown_name = -5438;

template <std::size_t N>
Integer value_of(const NamedValue (&table)[N], const char* name)
{
    for (const NamedValue& entry : table)
        if (std::strcmp(entry.name, name) == 0) return entry.value;
    return unknown_name;
}

}  // namespace xel
