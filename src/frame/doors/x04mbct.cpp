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
    // XE_INPUT_NARMA is looked up by another name than its message has, and XE_S21_CONV, the last code, by none.
    if (std::strcmp(name, "XE_ARIMA_INPUT_NPAR") == 0) return XE_INPUT_NARMA;
    const Integer code = xel::value_of(codes, name);
    return code == XE_INPUT_NARMA || code == XE_S21_CONV ? xel::unknown_name : code;
}
