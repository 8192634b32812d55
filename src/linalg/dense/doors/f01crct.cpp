// f01crc: turns a column-major matrix into a row-major one, in place.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f01.h"

// Reads a as columns of length m, writes rows of length n into a workspace and copies that back.
// For m = 2 and n = 3 the elements 1 2 3 4 5 6 become 1 3 5 2 4 6.
void f01crc(double a[], Integer m, Integer n, XelError* fail)
{
    const xel::Report report("f01crc", fail);
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 1)) return;
    // A single row or column is laid out alike in both orders, so no workspace is needed.
    if (m == 1 || n == 1) return;

    const std::ptrdiff_t rows = m, columns = n;
    const xel::Workspace<double> turned(rows, columns);
    if (!turned) return report.out_of_memory();

    xel::copy_matrix<double>(rows, columns, {a, 1, rows}, {turned, columns});
    std::copy_n(static_cast<const double*>(turned), rows * columns, a);
}
