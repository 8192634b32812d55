// g02gac: a generalised linear model with normal errors.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/generalised_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

// Checks a call for a generalised linear model with normal errors and has fit_model fit it. The
// arguments travel together in a ModelCall. The options and weights are checked first, because the
// number of observations that count, which the check of the variables needs, depends on the
// weights.
void g02gac(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
            const Integer sx[], Integer ip, const double y[], const double wt[], const double offset[], double* scale,
            double ex_power, double* dev, double* df, double b[], Integer* rank, double se[], double cov[], double v[],
            Integer tdv, double tol, Integer max_iter, Integer print_iter, const char* outfile, double eps,
            XelError* fail)
{
    const xel::Report report("g02gac", fail);
    ModelCall call{link, mean, n, x,    tdx, m,   sx, ip,  y,   wt,       offset,     scale,   ex_power,
                   dev,  df,   b, rank, se,  cov, v,  tdv, tol, max_iter, print_iter, outfile, eps};
    Xel_OutFile monitor;
    if (!accepts_call(report, call, Xel_Expo, Xel_Reci, monitor) || !weights_usable(report, n, wt, "0.0", "wt[%ld]"))
        return;
    // Follows accepts_call, which so sees the caller's own values, and precedes NormalErrors,
    // which reads call.tol.
    call.take_defaults();
    // The null pointer says that there are no binomial totals.
    const Responses responses{n, nullptr, wt, call.design().data.effective_n()};
    if (!accepts_variables(report, call, responses.effective_n) || !data_usable(report, "y", n, y, wt)) return;
    NormalErrors errors(responses, call.family_link(), y, call.tol);
    fit_model(report, call, errors, XE_VALUE_AT_BOUNDARY_A, monitor);
}
