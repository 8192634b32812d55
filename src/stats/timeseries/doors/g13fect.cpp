// g13fec: fits a regression whose errors have a changing variance, with heavier falls.
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_fit.hpp"
#include "xel/g13.h"

// Hands a regression and its variance model to the shared VarianceFit, with the likelihood for
// heavier falls. The same kind goes to accepts and to run, and nothing is fitted when accepts
// returns false.
void g13fec(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
            Integer mn, double theta[], double std_err[], double score[], double covar[], Integer tdc, double* h0,
            double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
            Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail)
{
    using namespace xel::stats;
    const xel::Report report("g13fec", fail);
    // These initialisers must keep the order in which VarianceKind declares its members, and those
    // left out take their defaults.
    const VarianceKind kind{.name = "g13fec",
                            .likelihood = find_likelihood<HeavierFalls>,
                            .count_name = "2+q+p+mn+nreg",
                            .gamma_share = 0.5,
                            .least_gamma = 1e-10};
    // Gamma belongs to the model whatever the input. With p = q = mn = 1 and nreg = 2 the count
    // named above is 2+1+1+1+2 = 7.
    const bool has_gamma = true, has_mean = mn == 1;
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
    if (fit.accepts(report, kind, VarianceFit::TdxFollows::tdc, mn)) fit.run(kind, report, fail);
}
