// y90abf_f: a hook of test programs that does nothing.
#include "xel/internal/y90.h"

void y90abf_f(void) {}
