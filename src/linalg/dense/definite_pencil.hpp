// The eigenproblem A x = lambda B x with a symmetric positive-definite B = L L', as the standard one of L^-1 A L^-T.
#pragma once

#include "xel/types.h"

namespace xel {

// Both matrices are row-major and given by their upper triangles. Leaves the lower triangle of L^-1 A L^-T in a, L
// beneath the diagonal of b and its diagonal in l_diagonal; that of b is kept. False: B is not positive-definite.
bool reduce_to_standard_problem(Integer n, double a[], Integer tda, double b[], Integer tdb, double l_diagonal[]);

// Multiplies the columns of z by L^-T, which turns the eigenvectors of the standard problem into those of A x = lambda
// B x. The diagonal of b changes for the time of the call.
void restore_eigenvectors(Integer n, Integer columns, double b[], Integer tdb, double l_diagonal[], double z[],
                          Integer tdz);

}  // namespace xel
