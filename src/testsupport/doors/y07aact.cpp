// y07aac: writes the marker ".++." of a test program and the lines that name this library.
#include "frame/banner.hpp"
#include "xel/frame.h"
#include "xel/y07.h"

void y07aac(const char* outfile)
{
    x04bay(outfile, ".++.\n");
    for (const char* line : xel::banner) x04bay(outfile, line);
}
