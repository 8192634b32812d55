// f02xec: the singular value decomposition of a complex matrix.
#include "linalg/dense/singular_value_doors.hpp"
#include "xel/f02.h"

// The complex counterpart of f02wec: it goes through the same general_svd, with "tdph" as the name
// of the last matrix's trailing dimension, and does no checking itself.
void f02xec(Integer m, Integer n, Complex a[], Integer tda, Integer ncolb, Complex b[], Integer tdb, Boolean wantq,
            Complex q[], Integer tdq, double sv[], Boolean wantp, Complex ph[], Integer tdph, Integer* iter, double e[],
            Integer* failinfo, XelError* fail)
{
    xel::general_svd(xel::Report("f02xec", fail), m, n, a, tda, ncolb, b, tdb, wantq, q, tdq, sv, wantp, "tdph", ph,
                     tdph, iter, e, failinfo);
}
