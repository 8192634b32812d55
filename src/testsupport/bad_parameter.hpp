// The end of a test program that passes an illegal argument.
#pragma once

#include <cstdlib>

#include "frame/report.hpp"

namespace xel::testsupport {

// Reports the position of the argument on standard error and ends the process.
[[noreturn, gnu::cold]] inline void end_for_bad_parameter(const char* routine, Integer position)
{
    SilentError printing;
    printing.print = TRUE;
    Report(routine, &printing).error<XE_F06_BAD_PARAM>(position);
    std::exit(EXIT_FAILURE);
}

}  // namespace xel::testsupport
