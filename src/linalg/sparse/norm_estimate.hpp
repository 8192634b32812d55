// The norm of a matrix that is known by its products only, estimated from below, one product after the other.
#pragma once

#include "linalg/factor/norm_estimator.hpp"
#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/vector_norm.hpp"

namespace xel::sparse {

// Takes the last product in v and puts the next vector to multiply into u; Product::none: the estimate is final. A
// state of zeros starts. norm: of a VectorNorm; the 2-norm gets the largest row sum. signs has room for n doubles.
inline Product estimate_norm(EstimateState& state, Integer norm, Integer n, double signs[], double u[], double v[],
                             double* estimate)
{
    // A product is kept in its own array, so the estimator's other vector may be the one that was multiplied.
    const NormEstimator estimator{n, v, u, estimate, reinterpret_cast<Integer*>(signs)};
    const Product wanted = state.stage == EstimateStage{} ? estimator.start(state) : estimator.step(state);
    if (wanted == Product::none) return wanted;
    copy(n, v, u);
    // The largest row sum is the largest column sum of the transposed matrix.
    if (norm % VectorNorm::weighted == VectorNorm::sum) return wanted;
    return wanted == Product::plain ? Product::transposed : Product::plain;
}

}  // namespace xel::sparse
