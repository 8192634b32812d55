// The ending of an ordinal number: "the 2-nd treatment".
#pragma once

#include "xel/types.h"

namespace xel {

constexpr const char* ordinal_suffix(Integer k)
{
    if (k / 10 % 10 == 1) return "-th";
    return k % 10 == 1 ? "-st" : k % 10 == 2 ? "-nd" : k % 10 == 3 ? "-rd" : "-th";
}

}  // namespace xel
