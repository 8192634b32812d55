// The public functions for the three kinds of changing variance differ in the term of a shock alone.
#pragma once

#include "frame/finite.hpp"
#include "frame/report.hpp"
#include "stats/timeseries/changing_variance.hpp"

namespace xel::stats {

// As data_usable, of the last values alone.
inline bool end_usable(const Report& report, const char* name, Integer num, const double x[], Integer count)
{
    // Needs count <= num, or the index would start below 0. With num = 10 and count = 2 it looks
    // at x[8] and x[9], and an error gives the index in the whole array. A count of 0 passes.
    for (std::ptrdiff_t i = std::ptrdiff_t{num} - count; i < num; ++i)
        if (!is_finite(x[i]))
            return report.error<XE_REAL_ARRAY_CONS>(name, i, x[i], Text("%s[i] is finite", name)), false;
    return true;
}

inline void conclude_variances(const Report& report, Integer fault)
{
    // This error needs the name of an argument; other codes, success among them, go to conclude.
    if (fault == XE_BAD_PARAM) report.error<XE_BAD_PARAM>("theta");
    else report.conclude(fault);
}

template <class Shocks>
void run_forecast(const Report& report, const VarianceModel& model, Integer num, Integer nt, double fcast[],
                  const double cond_var[], const double resid[])
{
    const Integer counting = std::max(model.p, model.q);
    // The order matters: end_usable reads p variances and q residuals from the end, which is
    // within the arrays once num is known to reach the larger of the two.
    if (!report.at_least("num", num, 0) || !report.at_least("p", model.p, 0) || !report.at_least("q", model.q, 1) ||
        !report.at_least("nt", nt, 1) || !report.spans("num", num, "MAX(p,q)", counting) ||
        !end_usable(report, "cond_var", num, cond_var, model.p) || !end_usable(report, "resid", num, resid, model.q))
        return;
    conclude_variances(report, forecast_variances<Shocks>(model, num, cond_var, resid, nt, fcast));
}

inline bool accepts_series(const Report& report, const VarianceModel& model, Integer num, Xel_GarchFirstCall fcall)
{
    if (!report.one_of("fcall", fcall, {Xel_Garch_Fcall_True, Xel_Garch_Fcall_False}) ||
        !report.at_least("p", model.p, 0) || !report.at_least("q", model.q, 1) || !report.at_least("num", num, 1))
        return false;
    // With p = 1 and q = 2 a series has at least 4 values.
    const std::ptrdiff_t kept = std::ptrdiff_t{model.p} + model.q + 1;
    if (num >= kept) return true;
    return report.refuse<XE_2_INT_ARG_LT>("num", num, "p+q+1", kept, "num", "p+q+1");
}

// After accepts_series. A new series comes from shocks of 0 and variances alpha_0.
template <class Shocks>
void run_series(const Report& report, const VarianceModel& model, Integer num, double cond_var[], double gen_series[],
                Xel_GarchFirstCall fcall, double lag_state[])
{
    // lag_state holds 2 * kept values, shocks first and variances behind them: for p = 1 and q =
    // 2, four zeros and then four times theta[0]. Without a first call it is used as it stands, so
    // it must come from a call with the same p and q.
    const std::ptrdiff_t kept = std::ptrdiff_t{model.p} + model.q + 1;
    if (fcall == Xel_Garch_Fcall_True) {
        std::fill_n(lag_state, kept, 0.0);
        std::fill_n(lag_state + kept, kept, model.theta[0]);
    }
    conclude_variances(report, draw_series<Shocks>(model, num, lag_state, cond_var, gen_series));
}

}  // namespace xel::stats
