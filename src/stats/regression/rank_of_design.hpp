// The rank of a design matrix X = Q R, and the singular values that take the place of R where R is nearly singular.
//
// Both are judged on columns of equal length, so that the units of the variables don't matter: a date written yyyymmdd
// hardly differs from a multiple of the constant, but it does.
#pragma once

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// The tolerance for the rank where the caller has none: rounding errors of the factorisation grow with the number of
// observations, and must not pass for a parameter that the data determine.
constexpr double default_rank_tolerance(Integer n) { return (n > 16 ? n : 16) * precision; }

// Whether the condition of R is so bad that the singular values have to tell the rank. R is the same afterwards. work
// and units have n elements.
bool is_nearly_singular(Integer n, const MatrixView<double>& r, double tol, double work[], double units[]);

// Replaces the upper triangle R = U S P' of order n by P' with its first rank rows divided by their singular values,
// which go to sv. c becomes U' c; null: there is none. u is wanted unless null; it has the storage order of r and no
// gaps. Singular values count up to tol, or the machine precision for a tol of 0, times the largest. constant: the
// first column of the model is known to be one, as in most. Returns XE_NOERROR, XE_ALLOC_FAIL or XE_SVD_NOT_CONV.
Integer decompose_triangle(Integer n, const MatrixView<double>& r, bool constant, double tol, double c[], double u[],
                           double sv[], Integer& rank);

}  // namespace xel::stats
