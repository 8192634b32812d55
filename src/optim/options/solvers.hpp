// The solvers that take options. Their tables stand in the files named after the kinds of problems.
#pragma once

#include "optim/options/solver.hpp"

namespace xel::optim {

// dense_qp_tables.cpp
extern const Solver linear_program;        // e04mfc
extern const Solver quadratic_program;     // e04nfc
extern const Solver linear_least_squares;  // e04ncc

// dense_nlp_tables.cpp
extern const Solver nonlinear_program;        // e04ucc
extern const Solver nonlinear_least_squares;  // e04unc
extern const Solver derivative_estimates;     // e04xac

// sparse_tables.cpp
extern const Solver sparse_quadratic_program;  // e04nkc
extern const Solver sparse_nonlinear_program;  // e04ugc

// small_tables.cpp
extern const Solver simplex;                             // e04ccc
extern const Solver conjugate_gradients;                 // e04dgc
extern const Solver sum_of_squares;                      // e04fcc
extern const Solver sum_of_squares_with_derivatives;     // e04gbc
extern const Solver bound_constrained;                   // e04jbc
extern const Solver bound_constrained_with_derivatives;  // e04kbc
extern const Solver bound_constrained_with_hessian;      // e04lbc

// integer_tables.cpp
extern const Solver mps_reader;          // e04mzc
extern const Solver branch_and_bound;    // h02bbc, with Xel_IP_Options as the next one
extern const Solver integer_mps_reader;  // h02buc

}  // namespace xel::optim
