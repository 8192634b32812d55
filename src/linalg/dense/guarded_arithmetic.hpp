// Norms that stay in range, and triangular systems whose solution would not.
#pragma once

#include <cmath>
#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel {

// The norm of what was summed; bound where the norm comes close to it. A NaN comes through.
inline double guarded_norm(const ScaledSum& squares, double bound = out_of_range)
{
    return squares.scale >= bound / squares.sumsq ? bound : squares.scale * std::sqrt(squares.sumsq);
}

// Whether a / b may exceed 1 / least.
inline bool is_unsafe_quotient(double a, double b, double least = smallest)
{
    return b == 0.0 || (std::fabs(b) < 1.0 && std::fabs(a) > std::fabs(b) / least);
}

// Solves R x = b for an upper triangular R, where x may be b. Returns how many rows could not be solved because the
// quotient of the last of them is unsafe.
std::ptrdiff_t solve_guarded(std::ptrdiff_t n, const MatrixView<const double>& r, const double* b, double* x);

// The Frobenius norm of the inverse of R, or out_of_range when that can't be found safely. work has n elements.
double norm_of_inverse(std::ptrdiff_t n, const MatrixView<const double>& r, double* work);

// The Frobenius norm of R, whose lower triangle is not read.
inline double norm_of_triangle(std::ptrdiff_t n, const MatrixView<const double>& r)
{
    return guarded_norm(sum_of_squares<double>({r, n, n, upper_triangle}));
}

}  // namespace xel
