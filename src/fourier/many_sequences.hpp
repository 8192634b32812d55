// The argument checks of the transforms that take a trigonometric table.
#pragma once

#include <cstddef>

#include "fourier/transform.hpp"
#include "frame/report.hpp"

namespace xel::fourier {

// A table carries its length at the end of both halves.
inline bool has_table(const Report& report, const char* length_name, Integer n, const char* table_name,
                      const double* table)
{
    if (table[n - 1] == n && table[2 * std::ptrdiff_t{n} - 1] == n) return true;
    return report.refuse<XE_C06_NOT_TRIG>(length_name, table_name, table_name);
}

// The number and the length of the sequences are both checked, and both reported.
inline bool has_shape(const Report& report, Integer m, Integer n)
{
    const bool rows = report.at_least("m", m, 1), columns = report.at_least("n", n, 1);
    return rows && columns;
}

// The checks of the sine and cosine transforms, which report the first fault only.
inline bool accepts(const Report& report, Integer m, Integer n, const double* trig)
{
    return report.at_least("m", m, 1) && report.at_least("n", n, 1) && has_table(report, "n", n, "trig", trig);
}

}  // namespace xel::fourier
