// y90hbf: a header of a report, in the second layout.
#include "testsupport/report_lines.hpp"
#include "xel/internal/y90.h"

void y90hbf(const char* outfile, const char* name, Integer, Integer mode)
{
    xel::testsupport::report_plain_header(outfile, name, mode);
}
