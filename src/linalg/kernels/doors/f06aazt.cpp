// f06aaz: reports the position of a kernel's illegal argument.
#include "frame/report.hpp"
#include "xel/internal/f06.h"

void f06aaz(const char* name, Integer k)
{
    xel::SilentError printing;
    printing.print = TRUE;
    xel::Report(name, &printing).error<XE_F06_BAD_PARAM>(k);
}
