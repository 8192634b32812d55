// The lines that name this library.
#pragma once

namespace xel {

inline constexpr const char* banner[] = {
    "*** XEL C Library Implementation ***\n",
    "     Linux (Intel), RedHat 6.0\n",
    "    Implementation code (QTVWR06KP)\n",
    "    Release 6.0\n",
};

}  // namespace xel
