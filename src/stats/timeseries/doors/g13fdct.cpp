// g13fdc: forecasts of a changing variance, with scaled shocks.
#include "stats/timeseries/variance_doors.hpp"
#include "xel/g13.h"

void g13fdc(Integer num, Integer nt, Integer p, Integer q, const double theta[], double gamma, double fcast[],
            const double cond_var[], const double resid[], XelError* fail)
{
    const xel::Report report("g13fdc", fail);
    xel::stats::run_forecast<xel::stats::ScaledShocks>(report, {p, q, theta, gamma}, num, nt, fcast, cond_var, resid);
}
