// x04bbc: allocates a block of memory.
#include <cstdlib>

#include "xel/frame.h"

void* x04bbc(size_t size) { return std::malloc(size); }
