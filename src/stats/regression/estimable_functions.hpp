// Models short of full rank: their estimates under linear constraints, and the linear functions of the parameters that
// have an estimate without any.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// The matrix that decompose_triangle() has left: in the array p of a linear model for a stride of 0, else at first.
inline MatrixView<const double> stored_vectors(Integer parameters, const double first[], Integer stride)
{
    if (stride == 0) return {first + 2 * std::ptrdiff_t{parameters}, parameters};
    return {first, stride};
}

// Applies as many constraints c' b = 0 as the rank falls short, each a column of c. b: the shortest estimates, which
// become those under the constraints; se and cov (packed) belong to these for the given variance of an observation.
// XE_MAT_NOT_FULL_RANK: the constraints leave the model short of rank, if only up to rounding errors; XE_ALLOC_FAIL.
Integer apply_constraints(Integer parameters, Integer constraints, const MatrixView<const double>& vectors,
                          const MatrixView<const double>& c, double b[], double variance, double se[], double cov[]);

// Estimates f' b, which is estimable when the part of f that the model can't tell is shorter than tol (not positive:
// the root of the machine precision); otherwise all is 0. XE_STDES_ZERO: its variance, which is returned in place of
// the error, isn't positive, and t is unset; XE_ALLOC_FAIL.
struct FunctionEstimate {
    Boolean* estimable;
    double *value, *error, *t;
};
Integer estimate_function(Integer parameters, Integer rank, const double b[], const double cov[],
                          const MatrixView<const double>& vectors, const double f[], double tol,
                          const FunctionEstimate& to);

}  // namespace xel::stats
