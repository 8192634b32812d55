// x04bau: closes an input stream, unless it is standard input.
#include <cstdio>

#include "xel/frame.h"

Integer x04bau(FILE* stream)
{
    if (stream != stdin) std::fclose(stream);
    return 0;
}
