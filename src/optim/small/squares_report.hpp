// The iterations and the solution of a sum of squares as they are reported.
#pragma once

#include "optim/dense_qp/monitor.hpp"
#include "optim/small/squares_solver.hpp"

namespace xel::optim {

struct SquaresIteration {
    Integer m;
    const SquaresPoint& at;
    double* g;
    double sum;
    double step, step_norm;  // that led here
};

// The options hold the counts, the singular values and the grade.
void report_squares(const SquaresIteration& iteration, Integer n, const Xel_Optim_Options& options,
                    const Monitor& monitor, bool is_last);

}  // namespace xel::optim
