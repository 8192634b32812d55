// f01saq: looks for a row that occurs twice in a column of a sparse matrix.
#include "linalg/sparse/doors/lu_parameters.hpp"
#include "linalg/sparse/repeated_element.hpp"
#include "xel/internal/f01.h"

void f01saq(Integer m, Integer n, Integer /*nnz*/, const Integer rowidx[], const Integer colcount[],
            const Integer colstart[], Integer lastcol[], Integer* lerr, Integer* info)
{
    const auto row = [&](std::ptrdiff_t k) { return rowidx[k] - 1; };
    const auto start = [&](Integer j) { return std::ptrdiff_t{colstart[j]} - 1; };
    const auto end = [&](Integer j) { return start(j) + colcount[j]; };
    const auto repeated = xel::sparse::find_repeated_element(m, n, row, start, end, lastcol);
    xel::sparse::count_from_1(lastcol, m);
    *info = repeated.place >= 0;
    if (*info == 0) return;
    *lerr = static_cast<Integer>(repeated.place + 1);
    lastcol[0] = repeated.column + 1;
}
