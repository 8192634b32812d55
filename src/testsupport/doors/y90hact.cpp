// y90hac: a line of a report about a routine.
#include "testsupport/report_lines.hpp"
#include "xel/y90.h"

void y90hac(const char* outfile, Integer testno, const char* name, Boolean passed, Boolean nowarn, Integer mode)
{
    xel::testsupport::report_routine(outfile, testno, name, {passed != 0, nowarn != 0}, mode);
}
