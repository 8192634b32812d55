// x04bax: opens a file for reading, or gives standard input; ends the process when it can't.
#include <cstdio>
#include <cstdlib>

#include "xel/frame.h"

FILE* x04bax(const char* file_name)
{
    if (file_name == nullptr) return stdin;
    FILE* const stream = std::fopen(file_name, "r");
    if (stream == nullptr) {
        std::fprintf(stderr, "Unable To Open Input File: %s", file_name);
        std::exit(EXIT_FAILURE);
    }
    return stream;
}
