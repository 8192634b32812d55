// g13fac: fits a regression whose errors have a changing variance, with shifted shocks.
#include "stats/timeseries/changing_variance.hpp"
#include "stats/timeseries/variance_fit.hpp"
#include "xel/g13.h"

// Describes the model and the caller's arrays to a shared fitting routine, and picks the
// likelihood with shifted shocks. The fit runs only after the arguments are accepted.
void g13fac(const double y[], const double x[], Integer tdx, Integer num, Integer p, Integer q, Integer nreg,
            Integer mn, Integer isym, double theta[], double std_err[], double score[], double covar[], Integer tdc,
            double* h0, double resid[], double cond_var[], double* log_lik, Xel_GarchStationarity stat_opt,
            Xel_GarchInitialEstimate est_opt, Integer max_iter, double tol, XelError* fail)
{
    using namespace xel::stats;
    const xel::Report report("g13fac", fail);
    // What sets this model apart from others sharing the fit is held here: its likelihood, the
    // wording of its parameter count and whether gamma has units.
    const VarianceKind kind{.name = "g13fac",
                            .likelihood = find_likelihood<ShiftedShocks>,
                            .count_name = "1+p+q+isym+mn+nreg",
                            .gamma_has_units = true};
    const bool has_gamma = isym == 1, has_mean = mn == 1;
    // *h0 is read here, before any check has run, so h0 must point to a value on entry; the
    // pointer itself is passed as well.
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
    // mn and isym go in as given, because the flags above hide bad values: isym = 3 would look
    // like 0.
    if (fit.accepts(report, kind, VarianceFit::TdxFollows::nreg, mn, isym)) fit.run(kind, report, fail);
}
