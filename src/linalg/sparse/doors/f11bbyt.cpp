// f11bby: goes on with the estimate of a matrix norm.
#include <cstring>

#include "linalg/sparse/norm_estimate.hpp"
#include "xel/internal/f11.h"

void f11bby(Boolean* idle, Integer* kase, Integer inorm, double* est, Integer n, double isgn[], double x[], double v[],
            Xel_Sparse_Comm* comm)
{
    xel::EstimateState state{};
    // A true *idle starts a new estimate from a zeroed state; otherwise the state of the last call
    // is taken up again, so *comm has to stay the same between calls.
    if (!*idle) std::memcpy(&state, comm->estimates.room, sizeof state);
    const xel::Product wanted = xel::sparse::estimate_norm(state, inorm, n, isgn, x, v, est);
    std::memcpy(comm->estimates.room, &state, sizeof state);
    *idle = wanted == xel::Product::none;
    // *kase keeps its old value once the estimate is finished.
    if (!*idle) *kase = wanted == xel::Product::plain ? 1 : -1;
}
