// The sparse factors A = L U of an m by n matrix: what the factorisation leaves, and what solves and replacements of
// columns work on.
//
// U lies by rows at the front of the arrays, each row with its pivot first; rowstart and rowcount find them. L stands
// for eliminations, each adding val times the component of the pivot row colidx to that of rowidx. Those of the
// factorisation lie column by column from the end of the arrays down, the first column last; those of later
// replacements follow one by one below them. What is free in between serves the replacements.
#pragma once

#include "xel/types.h"

namespace xel::sparse {

inline constexpr Integer none = -1;  // no row, column or place

struct LuSettings {
    Integer columns_searched =
        5;  // for each pivot, which is enough for nearly the least fill-in; of the rows, one less
    double factor_tolerance = 100;  // the largest multiplier of the factorisation, by which rounding errors may grow,
    double update_tolerance = 10;   // and that of a replacement, smaller since many follow one another
    double drop_tolerance = 0;      // elements up to this count as zero
    double smallest_pivot = 0;      // a pivot up to this is singular,
    double smallest_share = 0;      // as is one up to this multiple of its column's largest element
    double store_growth = 3;        // a store is compressed when it has grown by this factor
    // The densities of the rest from which on only columns are searched, since there is little fill-in left to avoid,
    // and from which on it is factorised as a dense matrix, which then takes less time and not much more memory.
    double rows_searched_until = 0.3;
    double sparse_until = 0.6;
};

struct UpperColumns;

struct LuFactors {
    Integer m = 0, n = 0;
    Integer la = 0;  // elements of val, rowidx and colidx
    double* val = nullptr;
    Integer *rowidx = nullptr, *colidx = nullptr;
    Integer *rowperm = nullptr, *colperm = nullptr;    // the pivots' rows and columns in their order, then the others
    Integer* colcount = nullptr;                       // lengths of the columns of L
    Integer *rowcount = nullptr, *rowstart = nullptr;  // the rows of U
    Integer* colstart = nullptr;                       // none, but while a row is being eliminated

    Integer rank = 0;
    Integer l_columns = 0;  // of the factorisation, not counting empty ones
    Integer first_l = 0;    // elements of L when factorised,
    Integer l = 0, u = 0;   // and elements of L and U now
    Integer u_end = 0;      // of the places that U uses
    Integer compressions = 0;

    UpperColumns* columns = nullptr;  // where it is kept

    // A store of so many elements is compressed when it has become longer than this. What a small one wastes isn't
    // worth the time.
    double longest_store(const LuSettings& settings, Integer elements) const
    {
        constexpr double small_store = 1000.0;
        return settings.store_growth * elements + m + n + small_store;
    }
};

}  // namespace xel::sparse
