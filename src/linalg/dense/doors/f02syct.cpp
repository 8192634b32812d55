// f02syc: the singular value decomposition of a real bidiagonal matrix.
#include "linalg/dense/bidiagonal_doors.hpp"
#include "xel/f02.h"

void f02syc(Integer n, double d[], double e[], Integer ncolb, double b[], Integer tdb, Integer nrowy, double y[],
            Integer tdy, Integer ncolz, double z[], Integer tdz, Integer* iter, Integer* failinfo, XelError* fail)
{
    const xel::Report report("f02syc", fail);
    xel::bidiagonal_svd(report, n, d, e, ncolb, b, tdb, nrowy, y, tdy, ncolz, z, tdz, iter, failinfo);
}
