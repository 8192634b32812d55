// x04aaz: appends a debug trace to the file XelDebug_file.
#include <cstdio>

#include "xel/internal/frame.h"

void x04aaz(const char* text)
{
    FILE* const stream = std::fopen("XelDebug_file", "a");
    if (stream == nullptr) return;
    std::fputs(text, stream);
    std::fclose(stream);
}
