// f06thc: fills a complex matrix or a triangle of it with a constant and its diagonal with another.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06thc(MatrixKind matrix, Integer m, Integer n, Complex fill, Complex diag, Complex a[], Integer tda)
{
    xel::fill_region(xel::region_of(matrix), m, n, fill, diag, a, tda);
}
