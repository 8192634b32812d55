// f01saq: looks for a row that occurs twice in a column of a sparse matrix.
#include "optim/sparse_qp/given_columns.hpp"
#include "xel/internal/f01.h"

using namespace xel::optim::sparse;

void f01saq(Integer m, Integer n, Integer /*nnz*/, const Integer rowidx[], const Integer colcount[],
            const Integer colstart[], Integer lastcol[], Integer* lerr, Integer* info)
{
    const auto start = [&](Integer j) { return std::ptrdiff_t{colstart[j]} - 1; };
    const auto end = [&](Integer j) { return start(j) + colcount[j]; };
    const RepeatedElement repeated = find_repeated_element(m, n, rowidx, start, end, lastcol);
    *info = repeated.place >= 0;
    if (*info == 0) return;
    *lerr = static_cast<Integer>(repeated.place + 1);
    lastcol[0] = repeated.column;
}
