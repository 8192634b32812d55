// g05hlc: a random series of changing variance, with scaled shocks.
#include "stats/timeseries/variance_doors.hpp"
#include "xel/g05.h"

// Hands the model to run_series with ScaledShocks as the kind of shock, once accepts_series has
// passed the arguments. A refusal returns before cond_var, gen_series or lag_state is handed on.
void g05hlc(Integer num, Integer p, Integer q, const double theta[], double gamma, double cond_var[],
            double gen_series[], Xel_GarchFirstCall fcall, double lag_state[], XelError* fail)
{
    const xel::Report report("g05hlc", fail);
    const xel::stats::VarianceModel model{p, q, theta, gamma};
    if (!xel::stats::accepts_series(report, model, num, fcall)) return;
    xel::stats::run_series<xel::stats::ScaledShocks>(report, model, num, cond_var, gen_series, fcall, lag_state);
}
