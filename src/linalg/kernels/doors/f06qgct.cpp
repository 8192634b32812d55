// f06qgc: a norm of a real matrix, whole, triangular or symmetric.
#include "linalg/kernels/norms.hpp"
#include "xel/f06.h"

double f06qgc(NormOption norm, MatrixKind matrix, Integer m, Integer n, const double a[], Integer tda)
{
    if (m < 1 || n < 1) return 0.0;
    if (norm == InfinityNorm) return xel::largest_double;

    const xel::Measured<double> part = xel::part_of<double>(matrix, {a, tda}, m, n, {SymmetricUpper, SymmetricLower});
    if (norm == FrobeniusNorm) return xel::sum_of_squares(part.transposed()).norm();
    return xel::norm_of(norm, part);
}
