// y90hcc: a line of a report about a task of several routines.
#include "testsupport/report_lines.hpp"
#include "xel/y90.h"

void y90hcc(const char* outfile, Integer testno, const char* name, Boolean passed, Boolean nowarn, Integer mode,
            const char* const routines[], Integer nroutines)
{
    xel::testsupport::report_joint_task(outfile, testno, name, {passed != 0, nowarn != 0}, mode, routines, nroutines);
}
