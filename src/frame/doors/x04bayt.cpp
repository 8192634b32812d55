// x04bay: appends a text to a file, or writes it on standard output; ends the process when it can't.
#include <cstdio>
#include <cstdlib>

#include "xel/frame.h"

namespace {

[[noreturn]] void give_up(const char* complaint, const char* file_name)
{
    std::fprintf(stderr, complaint, file_name);
    std::exit(EXIT_FAILURE);
}

}  // namespace

void x04bay(const char* file_name, const char* text)
{
    FILE* const stream = file_name != nullptr ? std::fopen(file_name, "a") : stdout;
    if (stream == nullptr) give_up("Unable To Open Output File: %s\n", file_name);
    if (std::fprintf(stream, "%s", text) < 0)
        give_up(file_name != nullptr ? "Unable To Write to the Output File: %s\n" : "Unable To Write to the stdout\n",
                file_name);
    if (file_name != nullptr && std::fclose(stream) != 0) give_up("Unable To Close the Output File: %s\n", file_name);
}
