// Replaces a column of a factorised matrix and updates its factors in place: the column's pivot moves to the end of the
// triangle, and what then stands left of the diagonal in its row is eliminated with interchanges (R. H. Bartels and
// G. H. Golub, The simplex method of linear programming using LU decomposition, Communications of the ACM 12 (1969),
// 266-268). The rank follows: a column without a pivot leaves it, one with elements outside it enters.
#pragma once

#include "linalg/sparse/lu_factors.hpp"

namespace xel::sparse {

enum class LuChange : Integer {  // in the values that callers get
    rank_fell = -1,
    done = 0,
    rank_rose = 1,
    too_short = 7,  // no room for the new elements: the factors are lost
    no_column = 8,  // not from replace_column, which trusts its arguments
};
struct LuReplacement {
    LuChange change = LuChange::done;
    double diagonal = 0.0;  // the pivot looked at last
    double norm = 0.0;      // of the new column as it stands in U
};

// L^-1 times the new column.
struct NewColumn {
    const double* value;              // nullptr for a column of zeros
    const Integer* listed = nullptr;  // the rows outside which it is known to be zero
    Integer count = 0;

    explicit operator bool() const { return value != nullptr; }
    double operator[](Integer row) const { return value[row]; }
};

// had_elements: false if the old column is known to be zero.
LuReplacement replace_column(LuFactors& factors, const LuSettings& settings, Integer column, bool had_elements,
                             const NewColumn& v);

}  // namespace xel::sparse
