// y90hbc: a header of a report.
#include "testsupport/report_lines.hpp"
#include "xel/y90.h"

void y90hbc(const char* outfile, const char* name, Integer, Integer mode)
{
    xel::testsupport::report_header(outfile, name, mode);
}
