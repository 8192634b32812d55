// y07adc: skips the rest of a line, but not its end.
#include <cstdio>

#include "xel/y07.h"

int y07adc(FILE* stream) { return std::fscanf(stream, "%*[^\n]"); }
