// g04cau, g04cat: the index and the levels of a cell, and an array reversed.
#include <algorithm>

#include "stats/regression/factor_cells.hpp"
#include "xel/internal/g04.h"

namespace {

// Converts between the index of a cell and the levels of its factors, in either direction, and
// reverses the levels when the caller keeps the factors in the opposite order. Both pairs of entry
// points share the two helpers here. A negative m counts as zero, which leaves an empty range to
// reverse.
void reverse_numbers(Integer a[], Integer m) { std::reverse(a, a + std::max<Integer>(m, 0)); }

void convert_cell(bool to_levels, bool in_order, const Integer products[], Integer m, Integer* index, Integer levels[],
                  Integer* ierr)
{
    *ierr = 0;
    if (to_levels) {
        // The levels are put in the caller's order after a successful conversion; on failure they
        // are not reversed.
        if (!xel::stats::levels_of_cell(products, m, *index, levels)) *ierr = 1;
        else if (!in_order) reverse_numbers(levels, m);
        return;
    }
    if (!in_order) reverse_numbers(levels, m);
    if (xel::stats::cell_of_levels(products, m, levels, *index)) return;
    *ierr = 2;
    // A second reversal undoes the first, so a refused set of levels goes back as it came.
    if (!in_order) reverse_numbers(levels, m);
}

}  // namespace

void g04cat(Integer a[], Integer m) { reverse_numbers(a, m); }
void g04cat_f(Integer a[], Integer m) { reverse_numbers(a, m); }

void g04cau(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index, Integer sub[],
            Integer* ierr)
{
    convert_cell(tosub, factororder, cumlev, m, index, sub, ierr);
}
void g04cau_f(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index, Integer sub[],
              Integer* ierr)
{
    convert_cell(tosub, factororder, cumlev, m, index, sub, ierr);
}
