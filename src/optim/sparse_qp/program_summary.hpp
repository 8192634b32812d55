// What the fullest report tells of a sparse program and its solution besides the numbers asked for.
#pragma once

#include "optim/sparse_qp/crash.hpp"
#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

MatrixStatistics describe_matrix(const Program& program, const RowKind kind[]);

// duals: of the rows; reduced_costs: of all variables.
NormsAndViolations describe_solution(const Program& program, const double x[], const double lower[],
                                     const double upper[], const double duals[], const double reduced_costs[]);

}  // namespace xel::optim::sparse
