// Sparse matrices as their callers list them: entry k stands in row row[k] and column column[k], both counted from 1,
// and the number of an entry is counted from 1 as well wherever it is stored.
#pragma once

#include <cstdint>

#include "xel/types.h"

namespace xel::sparse {

enum class Kind { general, symmetric };  // of a symmetric matrix the lower triangle is listed

constexpr std::int64_t most_entries(Integer n, Kind kind)
{
    const std::int64_t order = n;
    return kind == Kind::general ? order * order : order * (order + 1) / 2;
}
inline bool is_inside(Integer n, Integer row, Integer column, Kind kind)
{
    return row >= 1 && row <= n && column >= 1 && column <= (kind == Kind::general ? n : row);
}

// What keeps a list from being one in ascending order without duplicates. The values are those that callers get.
enum class ListFault : Integer {
    none = 0,
    no_rows = 1,
    no_entries = 2,
    too_many = 3,
    row_outside = 4,
    column_outside = 5,
    out_of_order = 6,
    duplicate = 7
};
struct ListCheck {
    ListFault fault;
    Integer entry;  // the first bad one, or 0
};
ListCheck check_list(Integer n, Integer nnz, const Integer row[], const Integer column[], Kind kind);

// start[i] is the number of the first entry of row i, from 0 on, in a list sorted by rows; start[n] is one beyond them.
void find_row_starts(Integer n, Integer nnz, const Integer row[], Integer start[]);

// Links the entries with the same key, which are those from least to most: next receives the number of the next one
// with its key, and for the last one minus the key. first and last receive where each key begins, or a zero, and where
// it ends. next may be key.
void link_equal_keys(Integer nnz, const Integer key[], Integer least, Integer most, Integer first[], Integer next[],
                     Integer last[]);

// Sorts the entries by key, which is their rows or their columns; other is what it isn't. Equal keys keep their order.
// start receives where each key begins; next is scratch for n elements. False: there is no memory, nothing has changed.
bool sort_by(Integer key[], Integer other[], double a[], Integer n, Integer nnz, Integer start[], Integer next[]);

// Sorts the entries by rows, and by columns within them. start receives the rows, next is scratch. False as above, but
// the entries may have been reordered.
bool sort_entries(Integer n, Integer nnz, double a[], Integer row[], Integer column[], Integer start[], Integer next[]);

// What becomes of entries of the same place, and of zeros. unknown: a caller's option that isn't one.
enum class Extra { keep, add_up, remove, refuse, unknown };

// These two return how many entries remain, or -1 if there are some to refuse; then nothing has changed.
Integer treat_duplicates(Extra treatment, Integer nnz, double a[], Integer row[], Integer column[]);
Integer treat_zeros(Extra treatment, Integer nnz, double a[], Integer row[], Integer column[]);

}  // namespace xel::sparse
