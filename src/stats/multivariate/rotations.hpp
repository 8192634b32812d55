// Orthogonal rotations: of loadings towards simple ones, and of points onto others.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

struct Orthomax {
    double g;  // 0 quartimax, 1 varimax, k/2 equamax
    bool standardise;
    double accuracy;
    Integer most_steps;
};
// rotated = loadings times rotation, variables by k and k by k. Returns XE_NOERROR, XE_ALLOC_FAIL or XE_ACC_ITER, when
// the results are those of the last step.
Integer rotate_loadings(const Orthomax& options, Integer variables, Integer k, const MatrixView<const double>& loadings,
                        const MatrixView<double>& rotated, const MatrixView<double>& rotation, Integer* steps);

struct Procrustes {
    bool centre, normalise_both, match_size, back_to_centroid, scale;
};
struct FittedPoints {
    MatrixView<double> points, rotation;
    double *scale, *sum_of_squares, *distance;
};
// Fits the n points x to y in m dimensions; both become what was fitted. Returns XE_NOERROR, XE_ALLOC_FAIL,
// XE_SVD_NOT_CONV, XE_NORM_ZERO_PTS or XE_LSQ_SCAL_ZERO_PTS.
Integer fit_points(const Procrustes& options, Integer n, Integer m, const MatrixView<double>& x,
                   const MatrixView<double>& y, const FittedPoints& fitted);

}  // namespace xel::stats
