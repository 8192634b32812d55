// g13fbc: forecasts of a changing variance, with shifted shocks.
#include "stats/timeseries/variance_doors.hpp"
#include "xel/g13.h"

void g13fbc(Integer num, Integer nt, Integer p, Integer q, const double theta[], double gamma, double fcast[],
            const double cond_var[], const double resid[], XelError* fail)
{
    const xel::Report report("g13fbc", fail);
    xel::stats::run_forecast<xel::stats::ShiftedShocks>(report, {p, q, theta, gamma}, num, nt, fcast, cond_var, resid);
}
