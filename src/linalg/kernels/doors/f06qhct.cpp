// f06qhc: fills a real matrix or a triangle of it with a constant and its diagonal with another.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06qhc(MatrixKind matrix, Integer m, Integer n, double fill, double diag, double a[], Integer tda)
{
    xel::fill_region(xel::region_of(matrix), m, n, fill, diag, a, tda);
}
