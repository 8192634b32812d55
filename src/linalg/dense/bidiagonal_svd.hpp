// The singular value decomposition B = Q S P' of a real upper bidiagonal matrix by implicit QR sweeps.
#pragma once

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// What the transformations are applied to. A matrix whose size is 0 takes no part and is never looked at.
template <class T>
struct TurnedMatrices {
    Integer columns_of_b = 0;
    MatrixView<T> b = {};  // n rows, becomes Q' b
    Integer rows_of_y = 0;
    MatrixView<T> y = {};  // n columns, becomes y Q
    Integer columns_of_z = 0;
    MatrixView<T> z = {};  // n rows, becomes P' z
};

struct BidiagonalOutcome {
    bool out_of_memory = false;  // d, e and the matrices are as they were
    Integer iterations = 1;      // the sweeps and one more
    Integer left = 0;            // the order of the leading part that did not converge

    bool success() const { return !out_of_memory && left == 0; }
    // Reports why the iteration failed, or success.
    void tell(const Report& report) const
    {
        if (out_of_memory) report.out_of_memory();
        else if (left > 0) report.error<XE_QR_NOT_CONV>(iterations);
        else report.success();
    }
};

// d: the diagonal, then the singular values, in descending order. e: the n - 1 elements above it; destroyed. n may be
// 0. When left > 0, the values from position left (counted from 1) on are sorted; those behind it have converged, and
// d and e hold what is left before it. A matrix with a NaN or an infinity is left alone as a whole (left = n).
template <class T>
BidiagonalOutcome bidiagonal_svd(Integer n, double d[], double e[], const TurnedMatrices<T>& turned);

}  // namespace xel
