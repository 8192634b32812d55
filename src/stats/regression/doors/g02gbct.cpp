// g02gbc: a generalised linear model with binomial errors.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/generalised_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

// Whether no weight is negative, and 0 <= y <= t where there is a weight; effective_n counts those with t > 0.
bool accepts_counts(const xel::Report& report, Integer n, const double y[], const double t[], const double wt[],
                    Integer& effective_n)
{
    effective_n = 0;
    for (Integer i = 0; i < n; ++i) {
        // The negated comparison sends a NaN to the report as well.
        if (wt != nullptr && !(wt[i] >= 0.0)) return report.at_least(xel::Text("wt[%ld]", i), wt[i], 0.0, "0.0");
        // Skipped before y and t are looked at, so an observation without weight may hold anything
        // there and does not count.
        if (wt != nullptr && wt[i] == 0.0) continue;
        // A total of 0 is allowed but not counted: t = 5, 0, 3 with y = 2, 0, 3 gives 2.
        effective_n += t[i] > 0.0;
        if (t[i] >= 0.0 && y[i] >= 0.0 && y[i] <= t[i]) continue;
        const xel::Text y_name("y[%ld]", i), t_name("binom_t[%ld]", i);
        // One of the three conditions has failed. If neither t nor y is reported as negative, y
        // must exceed t.
        if (report.at_least(t_name, t[i], 0.0, "0.0") && report.at_least(y_name, y[i], 0.0, "0.0"))
            report.error<XE_2_REAL_ARG_GT>(y_name, y[i], t_name, t[i], y_name, t_name);
        return false;
    }
    return true;
}

}  // namespace

// Fits by way of the same ModelCall as the other families, with a null scale and a power of 1.0,
// as this entry has no such arguments. The order of the checks matters: accepts_counts fills
// effective_n, which accepts_variables then takes.
void g02gbc(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
            const Integer sx[], Integer ip, const double y[], const double binom_t[], const double wt[],
            const double offset[], double* dev, double* df, double b[], Integer* rank, double se[], double cov[],
            double v[], Integer tdv, double tol, Integer max_iter, Integer print_iter, const char* outfile, double eps,
            XelError* fail)
{
    const xel::Report report("g02gbc", fail);
    ModelCall call{link, mean, n, x,    tdx, m,   sx, ip,  y,   wt,       offset,     nullptr, 1.0,
                   dev,  df,   b, rank, se,  cov, v,  tdv, tol, max_iter, print_iter, outfile, eps};
    call.take_defaults();
    Xel_OutFile monitor;
    Responses responses{n, binom_t, wt, 0};
    if (!accepts_call(report, call, Xel_Logistic, Xel_Compl, monitor) ||
        !accepts_counts(report, n, y, binom_t, wt, responses.effective_n) ||
        !accepts_variables(report, call, responses.effective_n))
        return;
    // Built after the checks, when responses.effective_n has its final value rather than 0.
    BinomialErrors errors(responses, call.family_link(), y);
    fit_model(report, call, errors, XE_VALUE_AT_BOUNDARY_B, monitor);
}
