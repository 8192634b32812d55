// The sparse factors A = L U of an m by n matrix: what the factorisation leaves, and what solves and replacements of
// columns work on. Callers hold the arrays, so rows, columns and places are numbered from 1 in them; 0 is no row or column.
//
// U lies by rows, each with its pivot first, from place 1 on; rowstart and rowcount find them. L stands for eliminations,
// each adding val times the component of the pivot row colidx to that of rowidx. Those of the factorisation lie column by
// column from place la down, the first column on top; those of later replacements follow one by one below them.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::optim::sparse {

// An array whose elements are counted from 1.
template <class T>
class Numbered {
public:
    Numbered() = default;
    explicit Numbered(T* first) : first_(first) {}
    T& operator[](std::ptrdiff_t number) const { return first_[number - 1]; }
    explicit operator bool() const { return first_ != nullptr; }

private:
    T* first_ = nullptr;
};

struct LuSettings {
    Integer columns_searched = 5;      // by each search for a pivot; of the rows, one less
    double factor_tolerance = 100;     // the largest multiplier of the factorisation,
    double update_tolerance = 10;      // and of a replacement
    double drop_tolerance = 0;         // elements up to this count as zero
    double smallest_pivot = 0;         // a pivot up to this is singular,
    double smallest_share = 0;         // as is one up to this multiple of its column's largest element
    double store_growth = 3;           // a store is compressed when it has grown by this factor
    double rows_searched_until = 0.3;  // the density of the rest from which on only columns are searched
    double sparse_until = 0.6;         // and from which on the rest is factorised as a dense matrix
};

struct UpperColumns;

struct LuFactors {
    Integer m = 0, n = 0;
    Integer la = 0;  // elements of val, rowidx and colidx
    Numbered<double> val;
    Numbered<Integer> rowidx, colidx;
    Numbered<Integer> rowperm, colperm;    // the pivots' rows and columns in their order, then the others
    Numbered<Integer> colcount;            // lengths of the columns of L
    Numbered<Integer> rowcount, rowstart;  // the rows of U
    Numbered<Integer> colstart;            // zero, but while a row is being eliminated

    Integer rank = 0;
    Integer l_columns = 0;  // of the factorisation, not counting empty ones
    Integer first_l = 0;    // elements of L when factorised,
    Integer l = 0, u = 0;   // and elements of L and U now
    Integer u_end = 0;      // the last place that U uses
    Integer compressions = 0;

    UpperColumns* columns = nullptr;  // where it is kept
};

}  // namespace xel::optim::sparse
