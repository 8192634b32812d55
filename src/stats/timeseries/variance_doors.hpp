// The public functions for the three kinds of changing variance differ in the term of a shock alone.
#pragma once

#include "frame/report.hpp"
#include "stats/timeseries/changing_variance.hpp"

namespace xel::stats {

template <class Shocks>
void run_forecast(const Report& report, const VarianceModel& model, Integer num, Integer nt, double fcast[],
                  const double cond_var[], const double resid[])
{
    if (!report.at_least("num", num, 0) || !report.at_least("p", model.p, 0) || !report.at_least("q", model.q, 1) ||
        !report.at_least("nt", nt, 1) || !report.spans("num", num, "MAX(p,q)", std::max(model.p, model.q)))
        return;
    forecast_variances<Shocks>(model, num, cond_var, resid, nt, fcast);
    report.success();
}

inline bool accepts_series(const Report& report, const VarianceModel& model, Integer num, Xel_GarchFirstCall fcall)
{
    if (!report.one_of("fcall", fcall, {Xel_Garch_Fcall_True, Xel_Garch_Fcall_False}) ||
        !report.at_least("p", model.p, 0) || !report.at_least("q", model.q, 1) || !report.at_least("num", num, 1))
        return false;
    const std::ptrdiff_t kept = std::ptrdiff_t{model.p} + model.q + 1;
    if (num >= kept) return true;
    report.error<XE_2_INT_ARG_LT>("num", num, "p+q+1", kept, "num", "p+q+1");
    return false;
}

// After accepts_series. A new series comes from shocks of 0 and variances alpha_0.
template <class Shocks>
void run_series(const Report& report, const VarianceModel& model, Integer num, double cond_var[], double gen_series[],
                Xel_GarchFirstCall fcall, double lag_state[])
{
    const std::ptrdiff_t kept = std::ptrdiff_t{model.p} + model.q + 1;
    if (fcall == Xel_Garch_Fcall_True) {
        std::fill_n(lag_state, kept, 0.0);
        std::fill_n(lag_state + kept, kept, model.theta[0]);
    }
    draw_series<Shocks>(model, num, lag_state, cond_var, gen_series);
    report.success();
}

}  // namespace xel::stats
