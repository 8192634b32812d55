// f06qkc: interchanges rows or columns of a real matrix by a vector of real pivots.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06qkc(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, double b[], Integer tdb)
{
    xel::permute(side, trans, n, perm, k, b, tdb);
}
