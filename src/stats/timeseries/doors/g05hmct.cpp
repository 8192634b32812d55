// g05hmc: a random series of changing variance, with heavier falls.
#include "stats/timeseries/variance_doors.hpp"
#include "xel/g05.h"

// Generates the series through run_series with HeavierFalls, after the shared checks and one on
// gamma.
void g05hmc(Integer num, Integer p, Integer q, const double theta[], double gamma, double cond_var[],
            double gen_series[], Xel_GarchFirstCall fcall, double lag_state[], XelError* fail)
{
    const xel::Report report("g05hmc", fail);
    const xel::stats::VarianceModel model{p, q, theta, gamma};
    if (!xel::stats::accepts_series(report, model, num, fcall)) return;
    // Starts at 1, so theta[0] is exempt. With theta[1] = 0.1, a gamma of -0.2 is refused; so is a
    // NaN.
    for (Integer i = 1; i <= q; ++i)
        if (!(theta[i] + gamma >= 0.0)) return report.error<XE_BAD_PARAM>("gamma");
    xel::stats::run_series<xel::stats::HeavierFalls>(report, model, num, cond_var, gen_series, fcall, lag_state);
}
