// x04bat: does nothing; kept for the programs that call it.
#include "xel/internal/frame.h"

void x04bat() {}
