// f06vkc: interchanges rows or columns of a complex matrix by a vector of real pivots.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06vkc(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, Complex b[], Integer tdb)
{
    xel::permute(side, trans, n, perm, k, b, tdb);
}
