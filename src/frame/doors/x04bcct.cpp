// x04bcc: resizes a block of memory.
#include <cstdlib>

#include "xel/frame.h"

void* x04bcc(void* block, size_t size) { return std::realloc(block, size); }
