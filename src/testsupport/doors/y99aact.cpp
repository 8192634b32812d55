// y99aac: reports an error to the result file.
#include "testsupport/report_text.hpp"
#include "xel/y99.h"

void y99aac(const char* message, Integer code, const char* routine)
{
    if (code == XE_NOERROR) return;
    xel::testsupport::print(global_resfile, "\nError from %s.\n", routine);
    xel::testsupport::print(global_resfile, "%s\n\n", message);
}
