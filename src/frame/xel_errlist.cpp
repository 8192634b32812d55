// The message list, by code.
#include "xel/frame.h"

namespace {

// Codes are positions in the list.
constexpr Integer codes[] = {
#define XEL_MESSAGE(code, name, text) code,
#include "xel/messages.def"
#undef XEL_MESSAGE
};
constexpr bool in_order()
{
    for (Integer i = 0; i < XE_CODE_COUNT; ++i)
        if (codes[i] != i) return false;
    return true;
}
static_assert(sizeof codes / sizeof codes[0] == XE_CODE_COUNT && in_order());

}  // namespace

const char* const xel_errlist[XE_CODE_COUNT + 1] = {
#define XEL_MESSAGE(code, name, text) #name ":" text,
#include "xel/messages.def"
#undef XEL_MESSAGE
    "",
};
