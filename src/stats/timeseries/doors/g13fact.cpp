// g13fac: fits a regression whose errors have a changing variance, with shifted shocks.
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_fit.hpp"
#include "xel/g13.h"

void g13fac(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
            Integer mn, Integer isym, double theta[], double std_err[], double score[], double covar[], Integer tdc,
            double* h0, double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
            Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail)
{
    using namespace xel::stats;
    const xel::Report report("g13fac", fail);
    const VarianceKind kind{"g13fac", find_likelihood<ShiftedShocks>, true, 0.0, -1e20, "1+p+q+isym+mn+nreg"};
    VarianceFit fit{{num, y, x, tdx, nreg, p, q, isym == 1, mn == 1, *h0},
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
    if (fit.accepts(report, kind, mn, isym, VarianceFit::TdxFollows::nreg)) fit.run(kind, report, fail);
}
