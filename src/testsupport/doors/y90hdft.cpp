// y90hdf: the outcome of a test, in the second layout.
#include "testsupport/report_lines.hpp"
#include "xel/internal/y90.h"

void y90hdf(const char* outfile, Integer testno, Boolean passed, Boolean nowarn, const char* title)
{
    xel::testsupport::report_plain_test(outfile, testno, {passed != 0, nowarn != 0}, title);
}
