// f02uyc: the singular value decomposition of a real bidiagonal matrix, with complex matrices that go along.
#include "linalg/dense/bidiagonal_doors.hpp"
#include "xel/f02.h"

void f02uyc(Integer n, double d[], double e[], Integer ncolb, Complex b[], Integer tdb, Integer nrowy, Complex y[],
            Integer tdy, Integer ncolz, Complex z[], Integer tdz, Integer* iter, Integer* failinfo, XelError* fail)
{
    const xel::Report report("f02uyc", fail);
    xel::bidiagonal_svd(report, n, d, e, ncolb, b, tdb, nrowy, y, tdy, ncolz, z, tdz, iter, failinfo);
}
