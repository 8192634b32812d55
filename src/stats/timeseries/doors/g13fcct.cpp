// g13fcc: fits a regression whose errors have a changing variance, with scaled shocks.
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_fit.hpp"
#include "xel/g13.h"

// Fits a variance model together with its regression. The arguments are gathered into one
// VarianceFit, kind tells the shared code what is special about scaled shocks, and run starts only
// if accepts has let the arguments through.
void g13fcc(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
            Integer mn, double theta[], double std_err[], double score[], double covar[], Integer tdc, double* h0,
            double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
            Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail)
{
    using namespace xel::stats;
    const xel::Report report("g13fcc", fail);
    const VarianceKind kind{.name = "g13fcc",
                            .likelihood = find_likelihood<ScaledShocks>,
                            .count_name = "2+q+p+mn+nreg",
                            .gamma_has_edges = true,
                            .always_estimates_start = true};
    const bool has_gamma = true, has_mean = mn == 1;
    // The number at h0 is read here, before accepts runs, so h0 must point to a value on entry
    // although it is also handed on as a pointer.
    VarianceFit fit{{num, y, x, tdx, nreg, p, q, has_gamma, has_mean, *h0},
                    theta,
                    std_err,
                    score,
                    covar,
                    tdc,
                    h0,
                    resid,
                    cond_var,
                    log_lik,
                    stat_opt,
                    est_opt,
                    max_iter,
                    tol};
    // mn goes along as it came, because has_mean has already turned 0 and 2 alike into false.
    if (fit.accepts(report, kind, VarianceFit::TdxFollows::p, mn)) fit.run(kind, report, fail);
}
