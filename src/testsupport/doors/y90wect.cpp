// y90wec: reports the illegal argument of a test program and ends it.
#include "testsupport/bad_parameter.hpp"
#include "xel/y90.h"

void y90wec(const char* srname, Integer info) { xel::testsupport::end_for_bad_parameter(srname, info); }
