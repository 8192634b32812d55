// y90hdc: the outcome of a test.
#include "testsupport/report_lines.hpp"
#include "xel/y90.h"

void y90hdc(const char* outfile, Integer testno, char kind, Boolean passed, Boolean nowarn, const char* title)
{
    xel::testsupport::report_test(outfile, testno, kind, {passed != 0, nowarn != 0}, title);
}
