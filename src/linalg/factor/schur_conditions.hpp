// How sensitive the eigenvalues and eigenvectors of a real Schur form are.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Solves (T + i B) x = scale x, or with the conjugate transpose, where all of B is zero but for its first row b and the
// w on the rest of its diagonal. The first row of T must be a block of its own. Returns scale; perturbed receives the
// order of a block that had to be perturbed, or 0.
double solve_bordered_schur_equations(bool transposed, std::ptrdiff_t n, const MatrixView<const double>& t,
                                      const double b[], double w, Complex x[], int& perturbed);
// Solves T x = scale x, or the transposed system.
double solve_schur_equations(bool transposed, std::ptrdiff_t n, const MatrixView<const double>& t, double x[],
                             int& perturbed);

// The cosine between the left and the right eigenvector, whose parts are neighbouring columns for an order of 2.
double eigenvalue_condition(std::ptrdiff_t n, int order, const MatrixView<const double>& left,
                            const MatrixView<const double>& right);

// Estimates the distance of the block that begins in row k from the rest of the spectrum. t is destroyed; work has room
// for 5 n numbers, sign for 2 n.
double eigenvector_separation(std::ptrdiff_t n, const MatrixView<double>& t, std::ptrdiff_t k, double work[],
                              Integer sign[]);

}  // namespace xel
