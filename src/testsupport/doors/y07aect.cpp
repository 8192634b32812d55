// y07aec: copies a line of the data to the output.
#include <cstdio>
#include <cstring>

#include "xel/frame.h"
#include "xel/y07.h"

void y07aec(FILE* stream, const char* outfile)
{
    char line[81];
    if (std::fgets(line, sizeof line, stream) == nullptr) return;
    // What a formatted read has left of its line.
    const bool blank = line[std::strspn(line, " \t\v\f\r")] == '\n';
    if (blank && std::fgets(line, sizeof line, stream) == nullptr) return;
    x04bay(outfile, line);
}
