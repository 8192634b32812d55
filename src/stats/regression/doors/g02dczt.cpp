// g02dcz: takes a row out of a triangular factor.
#include "stats/regression/model_changes.hpp"
#include "xel/internal/g02.h"

void g02dcz(Integer n, double alpha, const double x[], Integer incx, double r[], Integer tdr, double c[], double s[],
            double* rho)
{
    *rho = xel::stats::remove_row(n, alpha, {x, n, incx}, {r, tdr}, c, s);
}
