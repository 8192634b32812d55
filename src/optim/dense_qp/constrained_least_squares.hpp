// Linearly constrained linear least squares, and convex quadratic programs given as such.
#pragma once

#include "optim/dense_qp/least_squares_program.hpp"
#include "optim/dense_qp/objective_kind.hpp"

namespace xel::optim {

// The objective matrix h has m rows, 0 without one; a factor has its columns in the order of kx. b is the right-hand
// side of least squares, cvec the linear term, and kx the order of the variables.
struct ConstrainedLeastSquares {
    Integer m, n, nclin;
    const double* a;
    Integer tda;
    const double *bl, *bu, *cvec;
    double *b, *h;
    Integer tdh;
    Integer* kx;
    double* x;
};

struct LeastSquaresOutcome {
    Ending ending;
    Integer iterations = 0, numinf = 0;
    double objf = 0.0;  // or the sum of the violations, when there are any
};

// options: as they are in force, with state, ax and lambda.
LeastSquaresOutcome solve(const ConstrainedLeastSquares& problem, const Xel_Optim_Options& options,
                          const Monitor& monitor);

}  // namespace xel::optim
