// f11gbw, f11gbt: follow the largest eigenvalue of a tridiagonal matrix that grows, and count eigenvalues.
#include <cstring>

#include "linalg/sparse/spectral_estimate.hpp"
#include "xel/internal/f11.h"

void f11gbw(Integer* mode, Integer* its, double alpha, double beta, double d[], double e2[], double* sigmax,
            Xel_Sparse_Comm* comm, double* sigerr)
{
    using xel::sparse::SpectralEstimate;
    // Between calls the estimate lives as plain bytes in comm->estimates.room, so a later call
    // needs the same comm with that room unchanged.
    SpectralEstimate estimate{};
    if (*mode < 0) {
        // A negative mode starts a new estimate in the mode of its magnitude: -1 starts Mode{1}.
        // The mode written back below selects the update in the next call.
        estimate.start(SpectralEstimate::Mode{-*mode}, *its, beta, alpha, d);
    } else {
        std::memcpy(&estimate, comm->estimates.room, sizeof estimate);
        estimate.update(alpha, beta, d, e2);
    }
    std::memcpy(comm->estimates.room, &estimate, sizeof estimate);
    *mode = static_cast<Integer>(estimate.mode);
    *its = estimate.its;
    *sigmax = estimate.sigmax;
    *sigerr = estimate.sigerr;
}

Integer f11gbt(Integer m, double pivmin, const double d[], const double e2[], double x)
{
    return xel::sparse::count_eigenvalues_below(m, pivmin, d, e2, x);
}
