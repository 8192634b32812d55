// What the generator of programs prints.
#pragma once

#include "testsupport/quadratic_programs.hpp"

namespace xel::testsupport {

void report_request(const char* file, const ProgramRequest& request, const Integer seeds[3]);
void report_solution(const char* file, const ProgramRequest& request, const Program& program);

}  // namespace xel::testsupport
