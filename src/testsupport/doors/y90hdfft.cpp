// y90hdf_f: the outcome of a test in capitals, on standard output.
#include "testsupport/report_lines.hpp"
#include "xel/internal/y90.h"

void y90hdf_f(Integer testno, Boolean passed, Boolean nowarn, const char* title, Integer len)
{
    xel::testsupport::report_test_in_capitals(testno, {passed != 0, nowarn != 0}, title, len);
}
