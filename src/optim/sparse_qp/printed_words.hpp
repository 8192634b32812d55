// What listings of a sparse program call its variables and its outcome.
#pragma once

#include "xel/types.h"

namespace xel::optim::sparse {

// The caller's name, where there are any. Else X and the number of a column, R and that of a row, filled up with dots;
// the objective, row iobj counted from 1, is free.
void name_variable(Integer j, Integer n, Integer iobj, char* const names[], char name[9]);

// Twelve characters. status: 0 proceeding, 1 optimal, 2 weak, 3 unbounded, 4 infeasible, 5 too many iterations,
// 6 an error.
const char* name_of_status(Integer status, bool is_feasible_point);

}  // namespace xel::optim::sparse
