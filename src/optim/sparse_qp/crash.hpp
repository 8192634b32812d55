// A first basis that is nearly triangular, so that it is cheap to factorise and covers as many rows as it can without their
// slacks.
#pragma once

#include "optim/sparse_qp/monitor.hpp"
#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

enum class RowKind : Integer { equality = 0, inequality = 1, free = 2 };
void find_row_kinds(const Program& program, RowKind kind[]);

// Gives m variables the status basic. A column that is basic before a crash on all, linear or equality rows is preferred.
// mark: m elements.
void crash(CrashRows rows, Program& program, const RowKind kind[], Integer nonlinear_rows, double tolerance,
           Integer mark[], Monitor& monitor);

// x[n + i] := row i times the columns' values.
void compute_slacks(const Program& program);

}  // namespace xel::optim::sparse
