// g13fcc: fits a regression whose errors have a changing variance, with scaled shocks.
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_fit.hpp"
#include "xel/g13.h"

void g13fcc(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
            Integer mn, double theta[], double std_err[], double score[], double covar[], Integer tdc, double* h0,
            double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
            Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail)
{
    using namespace xel::stats;
    const xel::Report report("g13fcc", fail);
    const VarianceKind kind{"g13fcc", find_likelihood<ScaledShocks>, false, 0.0, -1e20, "2+q+p+mn+nreg", true, true};
    VarianceFit fit{{num, y, x, tdx, nreg, p, q, true, mn == 1, *h0},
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
    if (fit.accepts(report, kind, mn, 1, VarianceFit::TdxFollows::p)) fit.run(kind, report, fail);
}
