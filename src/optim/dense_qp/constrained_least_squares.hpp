// Linearly constrained linear least squares, and convex quadratic programs given as such.
#pragma once

#include "optim/dense_qp/least_squares_program.hpp"

namespace xel::optim {

// What a problem kind stands for.
struct ObjectiveKind {
    const char* option;  // "Xel_LS2"
    const char* name;    // "FP", "LP", "QP" or "LS"
    bool has_linear_term = false;
    bool is_factored = false;  // h holds a triangular factor, with its columns in the order of kx

    bool has_matrix() const { return name[0] == 'Q' || name[1] == 'S'; }
    bool is_least_squares() const { return name[1] == 'S'; }
    bool takes_any_rows() const { return is_least_squares() && !is_factored; }
};
ObjectiveKind kind_of(Xel_ProblemKind kind);

// The objective matrix h has m rows, 0 without one. b is the right-hand side of least squares, cvec the linear term,
// and kx the order of the variables.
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
