// y07abc: writes the marker ".--." of a test program.
#include "xel/frame.h"
#include "xel/y07.h"

void y07abc(const char* outfile) { x04bay(outfile, ".--.\n"); }
