// a00abc: appends the lines that name this library to a file.
#include "frame/banner.hpp"
#include "xel/frame.h"

void a00abc(const char* file_name)
{
    for (const char* line : xel::banner) x04bay(file_name, line);
}
