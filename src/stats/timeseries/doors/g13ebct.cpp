// g13ebc: a step of the square-root covariance filter for a system in observer Hessenberg form.
#include "stats/timeseries/kalman_filters.hpp"
#include "xel/g13.h"

void g13ebc(Integer n, Integer m, Integer p, double s[], Integer tds, const double a[], Integer tda, const double b[],
            Integer tdb, const double q[], Integer tdq, const double c[], Integer tdc, const double r[], Integer tdr,
            double k[], Integer tdk, double h[], Integer tdh, double tol, XelError* fail)
{
    const xel::stats::CovarianceStep step{n, m, p, s, tds, a, tda, b, tdb, q, tdq, c, tdc, r, tdr, k, tdk, h, tdh, tol};
    step.run(xel::Report("g13ebc", fail), true);
}
