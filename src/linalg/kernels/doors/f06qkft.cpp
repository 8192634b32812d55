// f06qkf and f06qkf_f: interchange rows or columns of a column-major matrix by a vector of real pivots.
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06qkf(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, double b[], Integer ldb)
{
    xel::permute_column_major(side, trans, n, perm, k, b, ldb);
}

void f06qkf_f(const char* side, const char* trans, Integer n, const double perm[], Integer k, double b[], Integer ldb,
              Integer, Integer)
{
    xel::permute_column_major(xel::side_letter(side), xel::transpose_letter(trans), n, perm, k, b, ldb);
}
