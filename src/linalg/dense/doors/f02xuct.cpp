// f02xuc: the singular value decomposition of a complex upper triangular matrix.
#include "linalg/dense/singular_value_doors.hpp"
#include "xel/f02.h"

void f02xuc(Integer n, Complex a[], Integer tda, Integer ncolb, Complex b[], Integer tdb, Boolean wantq, Complex q[],
            Integer tdq, double sv[], Boolean wantp, Integer* iter, double e[], Integer* failinfo, XelError* fail)
{
    xel::triangular_svd(xel::Report("f02xuc", fail), n, a, tda, ncolb, b, tdb, wantq, q, tdq, sv, wantp, iter, e,
                        failinfo);
}
