// x04bdc: frees a block of memory and clears the pointer to it.
#include <cstdlib>

#include "xel/frame.h"

void x04bdc(void** block)
{
    std::free(*block);
    *block = nullptr;
}
