// f06aaz_f: reports the position of a worker's illegal argument.
#include <cstdio>
#include <cstring>

#include "xel/internal/f06.h"
#include "xel/internal/frame.h"

Integer f06aaz_f(const char* srname, Integer k, Integer)
{
    char record[80];
    std::snprintf(record, sizeof record, " ** On entry to %13s parameter number %2ld had an illegal value", srname,
                  static_cast<long>(k));
    // A kernel has no way to tell its caller, so the process ends; a factorisation answers with INFO.
    constexpr Integer hard = 0, soft = -1;
    const bool kernel = std::strncmp(srname, "F06", 3) == 0;
    return p01acf_f(kernel ? hard : soft, kernel ? -1 : -k, srname, kernel ? "    " : "INFO", 1, record, 13, 4, 80);
}
