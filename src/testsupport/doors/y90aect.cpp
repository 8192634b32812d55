// y90aec: a hook of test programs that sets a flag.
#include "xel/y90.h"

void y90aec(const void*, Integer* flag) { *flag = 1; }
