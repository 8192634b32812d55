// The parameter arrays of the sparse factorisation, as callers hold them from one call to the next.
#pragma once

#include "optim/sparse_qp/lu_factorisation.hpp"
#include "optim/sparse_qp/lu_replacement.hpp"

namespace xel::optim::sparse {

// The factors in a caller's arrays. Solves take them as constants, and write to none.
inline LuFactors factors_in(Integer m, Integer n, Integer la, const double val[], const Integer rowidx[],
                            const Integer colidx[], const Integer rowperm[], const Integer colperm[],
                            const Integer colcount[], const Integer rowcount[], const Integer colstart[],
                            const Integer rowstart[])
{
    // LuFactors holds pointers to arrays that can change, so the const of the caller's arrays is
    // cast away. The result must go only to code that reads factors, or arrays passed as constants
    // would be written.
    const auto numbered = [](const Integer* array) { return Numbered(const_cast<Integer*>(array)); };
    // Sizes and arrays are set here; rank, l, u and the other scalars come from
    // LuParameters::restore.
    LuFactors f;
    f.m = m;
    f.n = n;
    f.la = la;
    f.val = Numbered(const_cast<double*>(val));
    f.rowidx = numbered(rowidx);
    f.colidx = numbered(colidx);
    f.rowperm = numbered(rowperm);
    f.colperm = numbered(colperm);
    f.colcount = numbered(colcount);
    f.rowcount = numbered(rowcount);
    f.colstart = numbered(colstart);
    f.rowstart = numbered(rowstart);
    return f;
}

// A view of the caller's two arrays, not a copy: the methods are const, yet what they write lands
// in those arrays and is there for the next call.
struct LuParameters {
    Numbered<Integer> integers;
    Numbered<double> reals;

    LuParameters(Integer iparm[], double rparm[]) : integers(iparm), reals(rparm) {}

    Integer& outcome() const { return integers[10]; }
    // The full store sets this to 0 and the short one leaves it alone, so the count is kept
    // through this reference.
    Integer& replacements() const { return integers[15]; }
    double& residual() const { return reals[20]; }

    LuSettings settings() const
    {
        return {integers[3], reals[1], reals[2], reals[3], reals[4], reals[5], reals[6], reals[7], reals[8]};
    }
    void restore(LuFactors& f) const
    {
        f.rank = integers[16];
        f.l_columns = integers[20];
        // The full store writes l to entries 21 and 23, the short one only to 23. With l = 40
        // after a factorisation and 43 after replacements, first_l is still 40 and l is 43.
        f.first_l = integers[21];
        f.l = integers[23];
        f.u = integers[24];
        f.u_end = integers[25];
        f.compressions = integers[26];
    }
    // What replacements change.
    void store(const LuFactors& f) const
    {
        integers[16] = f.rank;
        integers[23] = f.l;
        integers[24] = f.u;
        integers[25] = f.u_end;
        integers[26] = f.compressions;
    }
    void store(const LuFactors& f, const LuStatistics& told, bool kept) const
    {
        store(f);
        integers[11] = told.singular_columns;
        integers[12] = told.last_singular;
        integers[13] = told.needed;
        integers[15] = 0;
        integers[17] = told.columns_then;
        integers[18] = told.columns_dense;
        integers[20] = f.l_columns;
        integers[21] = f.l;
        integers[22] = f.u;
        // A larger sum is cut so that it fits: 3000000000 is stored as 2147483647.
        integers[27] = static_cast<Integer>(told.merit_sum < INT32_MAX ? told.merit_sum : INT32_MAX);
        integers[28] = told.column_singletons;
        integers[29] = told.row_singletons;
        reals[10] = told.largest_element;
        // When kept is false, the entries below hold what they held before.
        if (!kept) return;
        integers[19] = told.smallest_pivot_column;
        reals[11] = told.largest_multiplier;
        reals[12] = told.largest_u;
        reals[13] = told.largest_pivot;
        reals[14] = told.smallest_pivot;
    }
};

}  // namespace xel::optim::sparse
