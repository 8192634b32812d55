// y99abc: the name of the code that a message begins with.
#include <cstring>

#include "frame/report.hpp"
#include "xel/y99.h"

char* y99abc(Integer code, const char* message, XelError* fail)
{
    if (code == XE_CODE_NOT_SET) {
        xel::Report("y99abc", fail).error<XE_CODE_NOT_SET>();
        return nullptr;
    }
    // The message may lie in y99_buf itself.
    const std::size_t length = strnlen(message, sizeof y99_buf - 1);
    std::memmove(y99_buf, message, length);
    y99_buf[length] = '\0';
    if (char* const colon = std::strchr(y99_buf, ':')) {
        *colon = '\0';
        return y99_buf;
    }
    xel::SilentError unknown;
    xel::Report("y99abc", &unknown).error<XE_ERR_MSG_STRING>(static_cast<const char*>(y99_buf));
    std::memcpy(y99_buf, unknown.message, sizeof y99_buf);
    p01acc(y99_buf, XE_ERR_MSG_STRING, "y99abc", fail);
    return y99_buf;
}
