/*
 * Checks, sorts and thins out coordinate lists inside the caller's arrays. Once sort_entries has
 * brought a list into row and column order, equal places are neighbours, which is what
 * treat_duplicates relies on. Both treatments close the gaps they make but don't touch the row
 * starts, so find_row_starts has to run again after entries have gone. Stored subscripts count
 * from 1 and loops from 0, hence the many shifts by one.
 */
#include "linalg/sparse/coordinates.hpp"

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"

namespace xel::sparse {

ListCheck check_list(Integer n, Integer nnz, const Integer row[], const Integer column[], Kind kind)
{
    if (n < 1) return {ListFault::no_rows, 0};
    if (nnz < 1) return {ListFault::no_entries, 0};
    if (nnz > most_entries(n, kind)) return {ListFault::too_many, 0};
    // Zeros lie below every valid subscript, so the first entry can be neither out of order nor a
    // duplicate.
    Integer row_before = 0, column_before = 0;
    for (Integer k = 0; k < nnz; ++k) {
        const Integer i = row[k], j = column[k];
        if (i < 1 || i > n) return {ListFault::row_outside, k + 1};
        // In a symmetric list an entry above the diagonal counts as a column outside, as with row
        // 2 and column 3.
        if (j < 1 || j > (kind == Kind::general ? n : i)) return {ListFault::column_outside, k + 1};
        if (i < row_before || (i == row_before && j < column_before)) return {ListFault::out_of_order, k + 1};
        if (i == row_before && j == column_before) return {ListFault::duplicate, k + 1};
        row_before = i;
        column_before = j;
    }
    return {ListFault::none, 0};
}

void find_row_starts(Integer n, Integer nnz, const Integer row[], Integer start[])
{
    Integer k = 0;
    for (Integer i = 0; i < n; ++i) {
        while (k < nnz && row[k] <= i) ++k;
        // An empty row gets the start of the next one: rows 1, 1, 3 with n = 3 give 1, 3, 3, 4.
        start[i] = k + 1;
    }
    start[n] = nnz + 1;
}

void link_equal_keys(Integer nnz, const Integer key[], Integer least, Integer most, Integer first[], Integer next[],
                     Integer last[])
{
    std::fill(first, first + (std::ptrdiff_t{most} - least + 1), 0);
    for (Integer k = 0; k < nnz; ++k) {
        // The key has to be read before next[k] is written, as both may be the same array; the
        // link below only changes an earlier element. Keys 2, 1, 2 turn into 3, -1, -2.
        const Integer value = key[k], chain = value - least;
        if (first[chain] == 0) first[chain] = k + 1;
        else next[last[chain] - 1] = k + 1;
        last[chain] = k + 1;
        next[k] = -value;
    }
}

bool sort_by(Integer key[], Integer other[], double a[], Integer n, Integer nnz, Integer start[], Integer next[])
{
    std::fill(next, next + n, 0);
    for (Integer k = 0; k < nnz; ++k) ++next[key[k] - 1];
    start[0] = 1;
    for (Integer i = 0; i < n; ++i) start[i + 1] = start[i] + next[i];
    // start is complete by now, so it is valid on this early return too.
    if (std::is_sorted(key, key + nnz)) return true;

    double* sorted_a;
    Integer* sorted_other;
    const WorkArrays memory(array(sorted_a, nnz), array(sorted_other, nnz));
    if (!memory) return false;
    // From here on next[i] is the place, from 0, for the next entry with key i + 1. Filling in
    // list order keeps equal keys in order.
    for (Integer i = 0; i < n; ++i) next[i] = start[i] - 1;
    for (Integer k = 0; k < nnz; ++k) {
        const Integer place = next[key[k] - 1]++;
        sorted_a[place] = a[k];
        sorted_other[place] = other[k];
    }
    std::copy_n(sorted_a, nnz, a);
    std::copy_n(sorted_other, nnz, other);
    for (Integer i = 0; i < n; ++i) std::fill(key + start[i] - 1, key + start[i + 1] - 1, i + 1);
    return true;
}

bool sort_entries(Integer n, Integer nnz, double a[], Integer row[], Integer column[], Integer start[], Integer next[])
{
    const auto is_behind = [&](Integer k) {
        return row[k] > row[k + 1] || (row[k] == row[k + 1] && column[k] > column[k + 1]);
    };
    Integer k = 0;
    while (k + 1 < nnz && !is_behind(k)) ++k;
    if (k + 1 >= nnz) {
        find_row_starts(n, nnz, row, start);
        return true;
    }
    // The column pass goes first: the row pass keeps the order of equal rows, and so their
    // ascending columns. It also overwrites start with that of the rows.
    return sort_by(column, row, a, n, nnz, start, next) && sort_by(row, column, a, n, nnz, start, next);
}

Integer treat_duplicates(Extra treatment, Integer nnz, double a[], Integer row[], Integer column[])
{
    const auto is_same = [&](Integer k, Integer l) { return row[k] == row[l] && column[k] == column[l]; };
    Integer kept = std::min<Integer>(nnz, 1);
    for (Integer k = 1; k < nnz; ++k) {
        if (is_same(k, kept - 1)) {
            // Up to the first duplicate kept equals k, so entries were only copied onto themselves
            // and the list is unchanged.
            if (treatment == Extra::refuse) return -1;
            if (treatment == Extra::add_up) a[kept - 1] += a[k];
        } else {
            a[kept] = a[k];
            row[kept] = row[k];
            column[kept++] = column[k];
        }
    }
    return kept;
}

Integer treat_zeros(Extra treatment, Integer nnz, double a[], Integer row[], Integer column[])
{
    if (treatment == Extra::keep) return nnz;
    // The search comes before any move, so a refusal leaves the list as it was.
    if (treatment == Extra::refuse) return std::find(a, a + nnz, 0.0) == a + nnz ? nnz : -1;
    Integer kept = 0;
    for (Integer k = 0; k < nnz; ++k) {
        if (a[k] == 0.0) continue;
        a[kept] = a[k];
        row[kept] = row[k];
        column[kept++] = column[k];
    }
    return kept;
}

}  // namespace xel::sparse
