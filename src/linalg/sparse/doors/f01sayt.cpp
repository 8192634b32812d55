// f01say: sparse LU factorisation in arrays of the caller's.
#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/sparse/doors/lu_parameters.hpp"
#include "xel/internal/f01.h"

// Callers count subscripts from 1 and factorise counts from 0, so the arrays are shifted before
// the call and shifted back after it, by a way that depends on the outcome and on whether the
// factors are to be kept.
void f01say(Integer m, Integer n, Integer* nnz, Integer la, Integer iparm[], double rparm[], double val[],
            Integer rowidx[], Integer colidx[], Integer rowperm[], Integer colperm[], Integer colcount[],
            Integer rowcount[], Integer colstart[], Integer rowstart[], Integer rowlist[], Integer collist[],
            Integer rowpos[], Integer colpos[], double colmax[], Integer* info)
{
    using namespace xel::sparse;
    const LuParameters parameters{iparm, rparm};
    LuFactors f = factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    LuRowNote* row_note;
    Integer* column_note;
    const xel::WorkArrays memory(xel::array(row_note, m), xel::array(column_note, n));
    const bool keep = iparm[7] != 0;
    // Fixed before the factorisation and never more than la, so that the shift back after a
    // refusal covers the same elements.
    const Integer given = std::min(*nnz, la);
    LuStatistics statistics;
    // Stands if there is no memory for the notes; the caller's lists haven't been shifted then.
    LuInfo outcome = LuInfo::too_short;
    if (memory) {
        count_from_0(rowidx, given);
        count_from_0(colidx, given);
        const LuScratch scratch{.row_classes = rowlist,
                                .column_classes = collist,
                                .row_place = rowpos,
                                .column_place = colpos,
                                .row_note = row_note,
                                .column_note = column_note};
        outcome = factorise(f, parameters.settings(), keep, *nnz, scratch, colmax, statistics);
        // Outcomes are compared by their order: those beyond singular leave no factors to
        // renumber, only the lists to restore.
        if (outcome > LuInfo::singular) {
            count_from_1(rowidx, given);
            count_from_1(colidx, given);
        } else if (keep) {
            // L and U are shifted separately; the 0 makes all of L count as new.
            renumber_upper_factor(f, count_from_1);
            count_new_l_from_1(f, 0);
        } else {
            // Without factors to keep, only the permutations are shifted for the caller; rowidx
            // and colidx are not.
            count_from_1(rowperm, m);
            count_from_1(colperm, n);
        }
    }
    *info = parameters.outcome() = static_cast<Integer>(outcome);
    // This runs after a failure too, with a flag that is true only if factors were asked for and
    // made.
    parameters.store(f, statistics, keep && outcome <= LuInfo::singular);
}
