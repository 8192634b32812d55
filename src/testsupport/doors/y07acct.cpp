// y07acc: writes the marker ".+-." of a test program.
#include "xel/frame.h"
#include "xel/y07.h"

void y07acc(const char* outfile) { x04bay(outfile, ".+-.\n"); }
