// g13edc: a step of the square-root information filter for a system in controller Hessenberg form.
#include "stats/timeseries/kalman_filters.hpp"
#include "xel/g13.h"

void g13edc(Integer n, Integer m, Integer p, double t[], Integer tdt, const double a_inv[], Integer tda,
            const double a_inv_b[], Integer tdai, const double r_inv[], Integer tdr, const double c[], Integer tdc,
            const double q_inv[], Integer tdq, double x[], const double r_inv_y[], const double z[], double tol,
            XelError* fail)
{
    const xel::stats::InformationStep step{n,     m,   p, t,   tdt,   a_inv, tda, a_inv_b, tdai, "tdai", true,
                                           r_inv, tdr, c, tdc, q_inv, tdq,   x,   r_inv_y, z,    tol};
    step.run(xel::Report("g13edc", fail), true);
}
