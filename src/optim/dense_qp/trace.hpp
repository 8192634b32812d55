// Debug traces: what a solver appends to the file XelDebug_file when its option debug is set.
#pragma once

#include <cstddef>

#include "frame/text.hpp"
#include "xel/internal/frame.h"

namespace xel::optim {

// A line belongs to one of five levels, numbered from 1, which are switched on one by one.
struct Trace {
    bool on = false;
    Integer levels[5] = {};

    // The levels are the decimal digits of debug_iter, the units first.
    static Trace from_digits(bool on, Integer digits)
    {
        Trace trace{on};
        for (Integer& level : trace.levels) {
            level = digits % 10;
            digits /= 10;
        }
        return trace;
    }

    bool has(int level) const { return on && levels[level - 1] > 0; }

    template <class... Values>
    void line(int level, const char* format, Values... values) const
    {
        if (has(level)) x04aaz(Text(format, values...));
    }
    // Five elements to a line.
    void vector(int level, const char* heading, std::ptrdiff_t n, const double v[], const char* format) const
    {
        if (!has(level)) return;
        x04aaz(heading);
        for (std::ptrdiff_t k = 0; k < n; ++k) {
            x04aaz(Text(format, v[k]));
            if (k % 5 == 4 || k == n - 1) x04aaz("\n");
        }
    }
    // Traces a vector, headed by the names of a routine and of the vector.
    void vector(int level, const char* routine, const char* name, std::ptrdiff_t n, const double v[]) const
    {
        if (has(level))
            vector(level, Text(n > 0 ? "\n %6s\n %s ... " : "\n %6s\n %s\n", routine, name), n, v, " %15.5e");
    }
};

inline const char* word_for(bool value) { return value ? "TRUE" : "FALSE"; }

}  // namespace xel::optim
