// Printed output: one text to the destination that an output-file record names, and the chapters' print formats.
#pragma once

#include <cstdio>

#include "frame/report.hpp"
#include "frame/text.hpp"
#include "frame/workspace.hpp"
#include "xel/internal/frame.h"

namespace xel {

// Writes text and ending through the record, unless an earlier output failed; a failure is kept in its status.
void write(Xel_OutFile& file, const char* text, const char* ending);

// Whether text can be appended to the file, which is reported when not. The standard streams need no test.
bool writable(const char* file_name, const Report& report);

// Reports the failure that silenced the output, if there was one.
void report_output(const Xel_OutFile& output, const Report& report);

#define XEL_FORMAT(key, text) #key ": " text,
#define XEL_FORMAT_TIGHT(key, text) #key ":" text,
inline constexpr const char* e04_formats[] = {": Dummy message for Chapter e04\n",
#include "xel/internal/print_formats/e04.def"
                                              ""};
inline constexpr const char* g02_formats[] = {
#include "xel/internal/print_formats/g02.def"
    ""};
inline constexpr const char* g03_formats[] = {": Dummy message for Chapter g03\n",
#include "xel/internal/print_formats/g03.def"
                                              ""};
inline constexpr const char* g12_formats[] = {": Dummy message for Chapter g12\n",
#include "xel/internal/print_formats/g12.def"
                                              ""};
inline constexpr const char* g13_formats[] = {": Dummy message for Chapter g13\n",
#include "xel/internal/print_formats/g13.def"
                                              ""};
inline constexpr const char* h02_formats[] = {": Dummy message for Chapter h02",
#include "xel/internal/print_formats/h02.def"
                                              ""};
#undef XEL_FORMAT
#undef XEL_FORMAT_TIGHT

// Prints format Key of a chapter with its values filled in: print<e04_formats, XM_OPT_RES>(file, control, name).
// That the values fit is checked when this compiles. The text may be of any length.
template <const auto& Formats, Integer Key, class... Values>
void print(Xel_OutFile* file, const Xel_PrintControl* control, Values... values)
{
    constexpr const char* format = Formats[Key];
    static_assert(fits<Values...>(format), "the values do not fit the placeholders of this format");
    if constexpr (sizeof...(values) == 0) {
        x04baz(file, format, Key, control);
    } else {
        char line[512];
        const PlainNumbers numbers;
        const int length = std::snprintf(line, sizeof line, format, printable(values)...);
        if (length < static_cast<int>(sizeof line)) return x04baz(file, line, Key, control);
        const Workspace<char> text(length + 1);
        if (!text) return x04baz(file, line, Key, control);
        std::snprintf(text, static_cast<std::size_t>(length) + 1, format, printable(values)...);
        x04baz(file, text, Key, control);
    }
}

}  // namespace xel
