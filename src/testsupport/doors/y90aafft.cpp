// y90aaf_f: a hook of test programs that does nothing.
#include "xel/internal/y90.h"

void y90aaf_f(void) {}
