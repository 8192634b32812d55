// f01say: sparse LU factorisation in arrays of the caller's.
#include "frame/workspace.hpp"
#include "optim/sparse_qp/doors/lu_parameters.hpp"
#include "xel/internal/f01.h"

using namespace xel::optim::sparse;

// The caller's arrays hold the factors and most of the scratch space; just the notes on rows and
// columns are allocated here, for the length of the call.
void f01say(Integer m, Integer n, Integer* nnz, Integer la, Integer iparm[], double rparm[], double val[],
            Integer rowidx[], Integer colidx[], Integer rowperm[], Integer colperm[], Integer colcount[],
            Integer rowcount[], Integer colstart[], Integer rowstart[], Integer rowlist[], Integer collist[],
            Integer rowpos[], Integer colpos[], double colmax[], Integer* info)
{
    const LuParameters parameters(iparm, rparm);
    LuFactors factors =
        factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    LuRowNote* row_note;
    Integer* column_note;
    const xel::WorkArrays memory(xel::array(row_note, m), xel::array(column_note, n));
    const bool keep = iparm[7] != 0;
    LuStatistics statistics;
    // This stays the outcome if the notes can't be allocated, as factorise isn't called then.
    LuInfo outcome = LuInfo::too_short;
    if (memory) {
        const LuScratch scratch{Numbered(rowlist), Numbered(collist),  Numbered(rowpos),
                                Numbered(colpos),  Numbered(row_note), Numbered(column_note)};
        outcome = factorise(factors, parameters.settings(), keep, *nnz, scratch, Numbered(colmax), statistics);
    }
    *info = parameters.outcome() = static_cast<Integer>(outcome);
    // The statistics are stored after a failure too. The last argument is true only if the factors
    // were to be kept and the outcome is no worse than singular in the order of LuInfo.
    parameters.store(factors, statistics, keep && outcome <= LuInfo::singular);
}
