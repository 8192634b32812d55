// f02wuc: the singular value decomposition of a real upper triangular matrix.
#include "linalg/dense/singular_value_doors.hpp"
#include "xel/f02.h"

void f02wuc(Integer n, double a[], Integer tda, Integer ncolb, double b[], Integer tdb, Boolean wantq, double q[],
            Integer tdq, double sv[], Boolean wantp, Integer* iter, double e[], Integer* failinfo, XelError* fail)
{
    xel::triangular_svd(xel::Report("f02wuc", fail), n, a, tda, ncolb, b, tdb, wantq, q, tdq, sv, wantp, iter, e,
                        failinfo);
}
