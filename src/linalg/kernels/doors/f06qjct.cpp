// f06qjc: interchanges rows or columns of a real matrix by a vector of integer pivots.
#include "linalg/kernels/copies.hpp"
#include "xel/f06.h"

void f06qjc(SideOption side, TransposeOption trans, Integer n, const Integer perm[], Integer k, double b[], Integer tdb)
{
    xel::permute(side, trans, n, perm, k, b, tdb);
}
