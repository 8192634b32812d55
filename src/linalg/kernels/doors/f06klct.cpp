// f06klc: counts the leading elements of a real vector that are not negligible.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

Integer f06klc(Integer n, const double x[], Integer incx, double tol)
{
    return xel::count_significant(n, {x, incx}, tol < 0.0 ? xel::precision : tol);
}
