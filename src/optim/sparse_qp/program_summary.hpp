// What the fullest report tells of a sparse program and its solution besides the numbers asked for.
#pragma once

#include "optim/sparse_qp/crash.hpp"
#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

MatrixStatistics describe_matrix(const Program& program, const RowKind kind[]);

// The first one of the largest, among so many variables.
Violation worst_bound(Integer count, const double x[], const double lower[], const double upper[]);
// The worst reduced cost of the variables with different bounds: how much the objective could gain for each unit that a
// variable moves, as far as its bounds let it. skipped: a variable that doesn't count.
Violation worst_reduced_cost(Integer count, Integer skipped, const double x[], const double lower[],
                             const double upper[], const double reduced_costs[]);

// duals: of the rows; reduced_costs: of all variables.
NormsAndViolations describe_solution(const Program& program, const double x[], const double lower[],
                                     const double upper[], const double duals[], const double reduced_costs[]);

}  // namespace xel::optim::sparse
