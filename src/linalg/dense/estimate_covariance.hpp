// The covariance matrix of least-squares estimates, sigma^2 (A'A)^-1, from what the solution of their problem leaves.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

struct FittedEstimates {
    Integer count;
    double sigma;                             // the standard error of an observation
    MatrixView<double> factor;                // the upper triangular R of A = Q R, or P' of A = Q S P'; row-major
    Integer rank = 0;                         // with P': how many of its rows, and of the singular values, count
    const double* singular_values = nullptr;  // null with R; none of those that count is 0
};

// The functions below return whether all that they find is in range. work has an element for each estimate.

// The upper triangle of the covariance matrix takes the place of the factor.
bool find_covariances(const FittedEstimates& fit, double work[]);
// The diagonal of the covariance matrix.
bool find_variances(const FittedEstimates& fit, double variances[], double work[]);
// Column j of the covariance matrix, counted from 0.
bool find_covariance_column(const FittedEstimates& fit, Integer j, double column[]);

}  // namespace xel
