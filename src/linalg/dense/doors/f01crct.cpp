// f01crc: turns a column-major matrix into a row-major one, in place.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "xel/f01.h"

void f01crc(double a[], Integer m, Integer n, XelError* fail)
{
    const xel::Report report("f01crc", fail);
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 1)) return;
    if (m == 1 || n == 1) return;

    const std::ptrdiff_t rows = m, columns = n;
    const xel::Workspace<double> turned(rows, columns);
    if (!turned) return report.out_of_memory();

    // Square tiles, so that neither array is read or written far apart for long.
    constexpr std::ptrdiff_t tile = 16;
    for (std::ptrdiff_t i0 = 0; i0 < rows; i0 += tile)
        for (std::ptrdiff_t j0 = 0; j0 < columns; j0 += tile)
            for (std::ptrdiff_t i = i0; i < std::min(i0 + tile, rows); ++i)
                for (std::ptrdiff_t j = j0; j < std::min(j0 + tile, columns); ++j)
                    turned[i * columns + j] = a[j * rows + i];
    std::copy_n(static_cast<const double*>(turned), rows * columns, a);
}
