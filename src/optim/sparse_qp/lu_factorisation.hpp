// Sparse LU factorisation of a matrix with any numbers of rows and columns. Pivots are chosen for little fill-in among
// those whose multipliers stay within a tolerance; the last part, once it is dense enough, is factorised as a dense matrix.
#pragma once

#include "optim/sparse_qp/lu_factors.hpp"

namespace xel::optim::sparse {

enum class LuInfo : Integer {  // in the values that callers get
    done = 0,
    singular = 1,  // factorised, with columns that depend on others
    bad_index = 3,
    repeated = 4,   // two elements in one place
    too_short = 7,  // val, rowidx and colidx
};

struct LuStatistics {
    Integer needed = 0;  // elements of val, rowidx and colidx
    double largest_element = 1.0;
    double merit_sum = 0.0;         // an upper bound of the fill-in, over all pivots
    Integer column_singletons = 0;  // pivots whose column had no other element left,
    Integer row_singletons = 0;     // and, after these, whose row had none
    Integer columns_then = 0;       // columns left when rows were no longer searched,
    Integer columns_dense = 0;      // and when the rest was dense
    Integer singular_columns = 0, last_singular = 0;
    double largest_multiplier = 0.0, largest_u = 0.0, largest_pivot = 0.0, smallest_pivot = 0.0;
    Integer smallest_pivot_column = 0;
};

// What the factorisation knows of a row while it eliminates a column.
struct LuRowNote {
    Integer multiplier;    // the number of the row's multiplier, 0 for a row without
    Integer met_in;        // the last column in which the row had an element
    Integer count;         // elements before the step,
    Integer new_elements;  // and those it gains
};

// Working arrays: rowlist, colpos, column_note: n elements; collist, rowpos, row_note: m.
struct LuScratch {
    Numbered<Integer> rowlist, collist, rowpos, colpos;
    Numbered<LuRowNote> row_note;
    Numbered<Integer> column_note;
};

// Factorises the nnz elements in val, rowidx and colidx, which may come in any order. Without keep only the pivots'
// order and the rank are found, and val[la - n + j] is the pivot in column j. colmax, n elements, returns the largest
// element of each column of U, negative for columns that depend on others.
LuInfo factorise(LuFactors& factors, const LuSettings& settings, bool keep, Integer nnz, const LuScratch& scratch,
                 Numbered<double> colmax, LuStatistics& statistics);

}  // namespace xel::optim::sparse
