// Regressions with errors of changing variance, fitted by maximum likelihood.
#pragma once

#include "frame/report.hpp"
#include "stats/timeseries/variance_likelihood.hpp"

namespace xel::stats {

// What the three kinds differ by.
struct VarianceKind {
    const char* name;  // of the public function
    Likelihood likelihood;
    const char* count_name;               // how messages call the number of parameters
    bool gamma_has_units = false;         // those of the data
    double gamma_share = 0.0;             // what gamma adds to the weight of each shock in the long run
    double least_gamma = -1e20;           // no limit
    bool gamma_has_edges = false;         // 1 and -1, where rises or falls have no effect
    bool always_estimates_start = false;  // also without iterations
};

// With the arguments of the public functions.
struct VarianceFit {
    VarianceRegression model;
    double *theta, *std_err, *score, *covar;
    Integer tdc;
    double *h0, *resid, *cond_var, *log_lik;
    Xel_GarchStationarity stat_opt;
    Xel_GarchInitialEstimate est_opt;
    Integer max_iter;
    double tol;

    // The functions check their arguments in one order, but for tdx, which comes after this one.
    enum class TdxFollows { nreg, p, tdc };
    // isym: 1 for functions without this argument.
    bool accepts(const Report& report, const VarianceKind& kind, TdxFollows place, Integer mn, Integer isym = 1) const;

    void run(const VarianceKind& kind, const Report& report, XelError* fail);
};

}  // namespace xel::stats
