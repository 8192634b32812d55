// a00aac: prints the lines that name this library.
#include <cstdio>

#include "frame/banner.hpp"
#include "xel/frame.h"

void a00aac()
{
    for (const char* line : xel::banner) std::fputs(line, stdout);
}
