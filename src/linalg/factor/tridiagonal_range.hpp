// The range in which the iterations for symmetric tridiagonal matrices can square their elements.
#pragma once

#include <algorithm>

#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// Holds a matrix with the diagonal d and the n - 1 elements e beside it away from both ends of the range while it
// lives. What this leaves in d are eigenvalues of the matrix itself again; e is destroyed by then.
class TridiagonalInRange {
public:
    TridiagonalInRange(Integer n, double d[], double e[])
        : n_(n), d_(d), scale_(working_scale(std::max(extremes(n, d).largest, extremes(n - 1, e).largest)))
    {
        if (scale_ == 1.0) return;
        scale(n, scale_, d);
        scale(n - 1, scale_, e);
    }
    ~TridiagonalInRange()
    {
        if (scale_ != 1.0) scale(n_, 1.0 / scale_, d_);
    }
    TridiagonalInRange(const TridiagonalInRange&) = delete;
    TridiagonalInRange& operator=(const TridiagonalInRange&) = delete;

private:
    Integer n_;
    double* d_;
    double scale_;
};

}  // namespace xel
