// y90abc: a hook of test programs that does nothing.
#include "xel/y90.h"

void y90abc(void) {}
