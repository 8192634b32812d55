// Lines of a printout in formats of their own.
#pragma once

#include <cstdio>

#include "frame/output.hpp"
#include "frame/text.hpp"

namespace xel::optim::sparse {

class LinePrinter {
public:
    explicit LinePrinter(Xel_OutFile* output) : output_(output) {}  // nullptr: nothing is printed

    template <class... Values>
    void operator()(const char* format, Values... values) const
    {
        if (output_ == nullptr) return;
        char text[512];
        const PlainNumbers numbers;
        std::snprintf(text, sizeof text, format, printable(values)...);
        write(*output_, text, "\n");
    }

private:
    Xel_OutFile* const output_;
};

}  // namespace xel::optim::sparse
