// The message list as the compiler sees it: checks that a report's values fit their message use it.
#pragma once

#include "xel/types.h"

namespace xel {

inline constexpr const char* messages[] = {
#define XEL_MESSAGE(code, name, text) #name ":" text,
#include "xel/messages.def"
#undef XEL_MESSAGE
    "",
};

}  // namespace xel
