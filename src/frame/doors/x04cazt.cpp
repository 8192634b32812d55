// x04caz: a bounded copy that always ends its text.
#include <cstring>

#include "xel/frame.h"

void x04caz(char* destination, const char* source, Integer n)
{
    const std::size_t size = n > 0 ? static_cast<std::size_t>(n) : 0;
    const std::size_t length = strnlen(source, size);
    std::memcpy(destination, source, length);
    std::memset(destination + length, '\0', size - length + 1);
}
