// f06tfc: copies a complex matrix or a triangle of it.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06tfc(MatrixKind matrix, Integer m, Integer n, const Complex a[], Integer tda, Complex b[], Integer tdb)
{
    xel::copy_region(xel::region_of(matrix), m, n, a, tda, b, tdb);
}
