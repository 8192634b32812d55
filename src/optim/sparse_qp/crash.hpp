// A first basis that is nearly triangular, so that it is cheap to factorise and covers as many rows as it can without
// their slacks (a triangular crash; Maros, Computational Techniques of the Simplex Method, chapter 9). After mark_rows:
//     1. The slacks of inequalities become basic. On later crashes those that are on a bound stay there
//        (to_near_bound).
//     2. Columns take the rows that are left, in five passes: free ones, those that the caller prefers, then those with
//        one, two and more elements that count.
//     3. Slacks fill what remains.
// What try_column says of a column, in this order:
//     passed over     it has no element beyond smallest_pivot, or not as many as this pass wants
//     basic           it completes a row that others touch, and none of its elements is in a covered row
//     basic           its largest element among untouched rows covers that row
//     passed over     there is none
#pragma once

#include "optim/sparse_qp/monitor.hpp"
#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

enum class RowKind : Integer { equality = 0, inequality = 1, free = 2 };
void find_row_kinds(const Program& program, RowKind kind[]);

// Gives m variables the status basic. A column that is basic before a crash on all, linear or equality rows is
// preferred. mark: m elements.
void crash(CrashRows rows, Program& program, const RowKind kind[], Integer nonlinear_rows, double tolerance,
           Integer mark[], SimplexMonitor& monitor);

// x[n + i] := row i times the columns' values.
void compute_slacks(const Program& program);

}  // namespace xel::optim::sparse
