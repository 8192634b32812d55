// g02gcc: a generalised linear model with Poisson errors.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/generalised_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

// Checks a call for a generalised linear model with Poisson errors and passes it on to fit_model.
// The weights are checked before the observations that count are counted, and that number is
// needed before the variables can be accepted; the responses come last.
void g02gcc(Xel_Link link, Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m,
            const Integer sx[], Integer ip, const double y[], const double wt[], const double offset[], double ex_power,
            double* dev, double* df, double b[], Integer* rank, double se[], double cov[], double v[], Integer tdv,
            double tol, Integer max_iter, Integer print_iter, const char* outfile, double eps, XelError* fail)
{
    const xel::Report report("g02gcc", fail);
    ModelCall call{link, mean, n, x,    tdx, m,   sx, ip,  y,   wt,       offset,     nullptr, ex_power,
                   dev,  df,   b, rank, se,  cov, v,  tdv, tol, max_iter, print_iter, outfile, eps};
    // Done before accepts_call, so the checks see the values that the fit will use.
    call.take_defaults();
    Xel_OutFile monitor;
    if (!accepts_call(report, call, Xel_Expo, Xel_Reci, monitor) || !weights_usable(report, n, wt, "0.0", "wt[%ld]"))
        return;
    const Responses responses{n, nullptr, wt, call.design().data.effective_n()};
    if (!accepts_variables(report, call, responses.effective_n) || !accepts_responses(report, call)) return;
    PoissonErrors errors(responses, call.family_link(), y);
    // Each family hands in its own code for a fitted value at the boundary; the normal and
    // binomial ones end in _A and _B.
    fit_model(report, call, errors, XE_VALUE_AT_BOUNDARY_C, monitor);
}
