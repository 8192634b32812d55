// Sparse LU factorisation of a matrix with any numbers of rows and columns, by Gaussian elimination in the arrays of
// the factors.
//
// Pivots are chosen for little fill-in: the merit of an element, (elements in its row - 1) (in its column - 1), is the
// most that it can cause (H. M. Markowitz, The elimination form of the inverse and its application to linear
// programming, Management Science 3 (1957), 255-269). Only the shortest columns and rows are searched, and an element
// counts only if its multipliers stay within a tolerance. The elimination goes through these phases, in this order:
//   column_singletons  columns with one element left, which need no elimination;
//   row_singletons     rows with one element left, which cause no fill-in;
//   rows_and_columns   the search for the smallest merit,
//   columns_only       the same without rows, once the rest is denser,
//   dense              and in the shortest column alone, until the rest fits twice into the free places: then it is
//                      factorised as a dense matrix with partial pivoting.
#pragma once

#include "linalg/sparse/lu_factors.hpp"

namespace xel::sparse {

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
    Integer singular_columns = 0, last_singular = none;
    double largest_multiplier = 0.0, largest_u = 0.0, largest_pivot = 0.0, smallest_pivot = 0.0;
    Integer smallest_pivot_column = none;
};

// What the factorisation knows of a row while it eliminates a column.
struct LuRowNote {
    Integer multiplier;    // the number of the row's multiplier in the new column of L, or none
    Integer met_in;        // the last column in which the row had an element
    Integer count;         // elements before the step,
    Integer new_elements;  // and those it gains
};

// Working arrays.
struct LuScratch {
    Integer *row_classes,
        *column_classes;                // n and m elements: where those with 1, 2, ... elements begin in their order
    Integer *row_place, *column_place;  // m and n elements: places in the order
    LuRowNote* row_note;                // m elements
    Integer* column_note;               // n elements: how many a column had before the step
};

// Factorises the nnz elements in val, rowidx and colidx, which may come in any order. Without keep only the pivots'
// order and the rank are found, and val[la - n + j] is the pivot in column j. colmax, n elements, returns the largest
// element of each column of U, negative for columns that depend on others.
LuInfo factorise(LuFactors& factors, const LuSettings& settings, bool keep, Integer nnz, const LuScratch& scratch,
                 double colmax[], LuStatistics& statistics);

}  // namespace xel::sparse
