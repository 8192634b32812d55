// x04mbc: the code of an error or warning, by name.
#include <cstring>

#include "frame/names.hpp"
#include "xel/frame.h"

static constexpr xel::NamedValue codes[] = {
#define XEL_MESSAGE(code, name, text) {#name, code},
#include "xel/messages.def"
#undef XEL_MESSAGE
};

Integer x04mbc(const char* name)
{
    // Codes are found by the names that their messages begin with. There are two exceptions, which callers may rely on:
    // XE_INPUT_NARMA is found as "XE_ARIMA_INPUT_NPAR" instead, and XE_S21_CONV isn't found at all.
    if (std::strcmp(name, "XE_ARIMA_INPUT_NPAR") == 0) return XE_INPUT_NARMA;
    const Integer code = xel::value_of(codes, name);
    return code == XE_INPUT_NARMA || code == XE_S21_CONV ? xel::unknown_name : code;
}
