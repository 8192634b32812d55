// The constraints of the dense solvers.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::optim {

// bl <= (x, A x) <= bu, where A has nclin rows of neighbouring elements. The bounds of the n variables come first, then
// those of the general constraints; all are numbered from 0.
struct LinearConstraints {
    Integer n, nclin;
    MatrixView<const double> a;
    const double *bl, *bu;
    double inf_bound;      // a bound of this size is none
    const double* featol;  // how far each constraint may be violated (tolerance)
    const double* anorm;   // the lengths of the rows of A

    std::ptrdiff_t count() const { return std::ptrdiff_t{n} + nclin; }
    bool has_lower(std::ptrdiff_t j) const { return bl[j] > -inf_bound; }
    bool has_upper(std::ptrdiff_t j) const { return bu[j] < inf_bound; }
    // The bound that a constraint in the working set keeps to.
    double bound(std::ptrdiff_t j, Integer state) const { return state > 1 ? bu[j] : bl[j]; }
    // Rounding errors are no violation of a large bound.
    double tolerance(std::ptrdiff_t j) const
    {
        return std::max(featol[j], 64.0 * precision * std::min(std::fabs(bl[j]), std::fabs(bu[j])));
    }
    double value(std::ptrdiff_t j, const double x[], const double ax[]) const { return j < n ? x[j] : ax[j - n]; }
    double length(std::ptrdiff_t j) const { return j < n ? 1.0 : anorm[j - n]; }

    // ax := A x
    void multiply(const double x[], double ax[]) const
    {
        if (nclin > 0) general_product<double>(NoTranspose, {a.first, a.down, nclin, n, nclin, n}, 1.0, x, 0.0, ax);
    }
};

}  // namespace xel::optim
