/*
 * Fills in a code's message and hands it to p01acc.
 */
#include "frame/report.hpp"

#include <cstdarg>

#include "frame/text.hpp"

void xel::report_formatted(const char* routine, XelError* fail, Integer code, ...)
{
    // sizeof reads only the type, so fail may be null.
    char text[sizeof fail->message];
    std::va_list values;
    va_start(values, code);
    const xel::PlainNumbers numbers;
    std::vsnprintf(text, sizeof text, xel_errlist[code], values);
    va_end(values);
    p01acc(text, code, routine, fail);
}
