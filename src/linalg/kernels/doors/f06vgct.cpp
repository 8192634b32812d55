// f06vgc: a norm of a complex matrix, whole, triangular or Hermitian.
#include "linalg/kernels/norms.hpp"
#include "xel/f06.h"

double f06vgc(NormOption norm, MatrixKind matrix, Integer m, Integer n, const Complex a[], Integer tda)
{
    if (m < 1 || n < 1) return 0.0;
    if (norm == InfinityNorm) return xel::largest_double;

    const xel::Measured<Complex> part = xel::part_of<Complex>(matrix, {a, tda}, m, n, {HermitianUpper, HermitianLower});
    if (norm == FrobeniusNorm) return xel::sum_of_squares(part).norm();
    return xel::norm_of(norm, part);
}
