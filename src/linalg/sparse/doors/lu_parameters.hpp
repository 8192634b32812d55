// The factors of f01say and their parameter arrays, as callers hold them from one call to the next: rows, columns and
// places are counted from 1 there.
#pragma once

#include "frame/simd.hpp"
#include "linalg/sparse/lu_factorisation.hpp"
#include "linalg/sparse/lu_replacement.hpp"

namespace xel::sparse {

// The factors in a caller's arrays. Solves take them as constants, and write to none.
inline LuFactors factors_in(Integer m, Integer n, Integer la, const double val[], const Integer rowidx[],
                            const Integer colidx[], const Integer rowperm[], const Integer colperm[],
                            const Integer colcount[], const Integer rowcount[], const Integer colstart[],
                            const Integer rowstart[])
{
    const auto writable = [](const Integer* array) { return const_cast<Integer*>(array); };
    LuFactors f;
    f.m = m;
    f.n = n;
    f.la = la;
    f.val = const_cast<double*>(val);
    f.rowidx = writable(rowidx);
    f.colidx = writable(colidx);
    f.rowperm = writable(rowperm);
    f.colperm = writable(colperm);
    f.colcount = writable(colcount);
    f.rowcount = writable(rowcount);
    f.colstart = writable(colstart);
    f.rowstart = writable(rowstart);
    return f;
}

// Numbers from 1 become numbers from 0, and back; 0 is none. What a caller gives may be any numbers, so they wrap
// around.
inline void renumber(Integer numbers[], std::ptrdiff_t count, unsigned change)
{
    with_wide_vectors(count >= 100, [=] {
        for (std::ptrdiff_t k = 0; k < count; ++k)
            numbers[k] = static_cast<Integer>(static_cast<unsigned>(numbers[k]) + change);
    });
}
inline void count_from_0(Integer numbers[], std::ptrdiff_t count) { renumber(numbers, count, -1U); }
inline void count_from_1(Integer numbers[], std::ptrdiff_t count) { renumber(numbers, count, 1U); }

// What replacements change of the factors, beside new elements of L.
template <class Convert>
void renumber_upper_factor(const LuFactors& f, Convert&& convert)
{
    convert(f.colidx, f.u_end);
    convert(f.rowstart, f.m);
    convert(f.rowperm, f.m);
    convert(f.colperm, f.n);
    convert(f.colstart, f.n);
}
// The elements of L beyond those that there were before.
inline void count_new_l_from_1(const LuFactors& f, Integer before)
{
    const std::ptrdiff_t first = std::ptrdiff_t{f.la} - f.l;
    count_from_1(f.rowidx + first, f.l - before);
    count_from_1(f.colidx + first, f.l - before);
}

struct LuParameters {
    Integer* integers;
    double* reals;

    Integer& outcome() const { return integers[9]; }
    Integer& replacements() const { return integers[14]; }
    double drop_tolerance() const { return reals[2]; }
    double& residual() const { return reals[19]; }

    LuSettings settings() const
    {
        return {integers[2], reals[0], reals[1], reals[2], reals[3], reals[4], reals[5], reals[6], reals[7]};
    }
    void restore(LuFactors& f) const
    {
        f.rank = integers[15];
        f.l_columns = integers[19];
        f.first_l = integers[20];
        f.l = integers[22];
        f.u = integers[23];
        f.u_end = integers[24];
        f.compressions = integers[25];
    }
    // What replacements change.
    void store(const LuFactors& f) const
    {
        integers[15] = f.rank;
        integers[22] = f.l;
        integers[23] = f.u;
        integers[24] = f.u_end;
        integers[25] = f.compressions;
    }
    void store(const LuFactors& f, const LuStatistics& told, bool kept) const
    {
        store(f);
        integers[10] = told.singular_columns;
        integers[11] = told.last_singular + 1;
        integers[12] = told.needed;
        integers[14] = 0;
        integers[16] = told.columns_then;
        integers[17] = told.columns_dense;
        integers[19] = f.l_columns;
        integers[20] = f.l;
        integers[21] = f.u;
        integers[26] = static_cast<Integer>(told.merit_sum < INT32_MAX ? told.merit_sum : INT32_MAX);
        integers[27] = told.column_singletons;
        integers[28] = told.row_singletons;
        reals[9] = told.largest_element;
        if (!kept) return;
        integers[18] = told.smallest_pivot_column + 1;
        reals[10] = told.largest_multiplier;
        reals[11] = told.largest_u;
        reals[12] = told.largest_pivot;
        reals[13] = told.smallest_pivot;
    }
};

}  // namespace xel::sparse
