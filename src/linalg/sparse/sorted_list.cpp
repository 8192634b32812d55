/*
 * Checks a coordinate list, sorts it, treats duplicates and then zeros, and finds where the rows
 * start. The entries are all checked before the first one is moved.
 */
#include "linalg/sparse/sorted_list.hpp"

#include "frame/workspace.hpp"

namespace xel::sparse {

void sort_list(const Report& report, Kind kind, Integer n, Integer* nnz, double a[], Integer row[], Integer column[],
               Extra duplicates, Extra zeros, Integer start[])
{
    if (!report.at_least("n", n, 1) || !report.at_least("nnz", *nnz, 0)) return;
    for (Integer k = 0; k < *nnz; ++k)
        if (!is_inside(n, row[k], column[k], kind))
            return report.error(kind == Kind::general ? XE_NONSYMM_MATRIX : XE_SYMM_MATRIX);
    if (duplicates == Extra::unknown) return report.error<XE_BAD_PARAM>("dup");
    if (zeros == Extra::unknown) return report.error<XE_BAD_PARAM>("zero");

    const Workspace<Integer> next(n);
    if (!next || !sort_entries(n, *nnz, a, row, column, start, next)) return report.out_of_memory();

    // *nnz follows each stage: if 10 entries become 8 and then 7, a failure over zeros leaves 8
    // there, and one over duplicates leaves 10.
    const Integer distinct = treat_duplicates(duplicates, *nnz, a, row, column);
    if (distinct < 0) return report.error<XE_NON_ZERO_DUP>();
    *nnz = distinct;
    const Integer kept = treat_zeros(zeros, distinct, a, row, column);
    if (kept < 0) return report.error<XE_ZERO_COEFF>();
    *nnz = kept;
    // Dropped entries shift the rows behind them, so the starts are found last.
    find_row_starts(n, kept, row, start);
    report.success();
}

}  // namespace xel::sparse
