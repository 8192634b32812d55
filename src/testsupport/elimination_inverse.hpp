// The inverse of the matrix by which balancing and an elementary reduction to Hessenberg form transformed another one.
#pragma once

#include "linalg/dense/elementary_reduction.hpp"

namespace xel::testsupport {

// inverse := inverse(T), T = P D V: scale is what balancing left, partner and multipliers what the reduction did. The
// multipliers are put back to where they were used.
void form_elimination_inverse(Integer n, ActiveRange active, const double scale[], const Integer partner[],
                              const MatrixView<double>& multipliers, const MatrixView<double>& inverse);

}  // namespace xel::testsupport
