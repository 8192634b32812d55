// Where the progress of an iteration is printed.
#pragma once

#include "frame/output.hpp"

namespace xel::stats {

// Opens the file of that name, or to standard output for NULL and "". False: nothing can be appended to it, which is
// reported.
inline bool open_monitoring(const Report& report, const char* outfile, Xel_OutFile& file)
{
    const char* const name = outfile == nullptr || *outfile == '\0' ? "stdout" : outfile;
    if (!writable(name, report)) return false;
    file = {};
    x04caz(file.name, name, sizeof file.name - 1);
    file.chapter = "G02";
    return true;
}

}  // namespace xel::stats
