// f06qfc: copies a real matrix or a triangle of it.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06qfc(MatrixKind matrix, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb)
{
    xel::copy_region(xel::region_of(matrix), m, n, a, tda, b, tdb);
}
