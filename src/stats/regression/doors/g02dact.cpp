// g02dac: multiple linear regression.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02dac(Xel_IncludeMean mean, Integer n, const double x[], Integer tdx, Integer m, const Integer sx[], Integer ip,
            const double y[], const double wt[], double* rss, double* df, double b[], double se[], double cov[],
            double res[], double h[], double q[], Integer tdq, Boolean* svd, Integer* rank, double p[], double tol,
            double work[], XelError* fail)
{
    const xel::Report report("g02dac", fail);
    if (!report.at_least("n", n, 2) || !report.at_least("m", m, 1) || !report.at_least("ip", ip, 1) ||
        !report.spans("n", n, "ip", ip) || !report.spans("tdx", tdx, "m", m) ||
        !report.spans("tdq", tdq, "ip+1", std::int64_t{ip} + 1) || !report.at_least("tol", tol, 0.0, "0.0e0") ||
        !report.one_of("mean", mean, {Xel_MeanInclude, Xel_MeanZero}) || !weights_usable(report, n, wt, "0") ||
        !selection_usable(report, m, sx))
        return;
    const Design design{{n, m, {x, tdx}, wt, sx}, mean == Xel_MeanInclude};
    if (ip != design.parameters()) return report.error<XE_BAD_SX_OR_IP>();

    const LinearModel model = stored_model(n, ip, {q, tdq}, p, work, b, se, cov);
    const LinearFit fit = fit_linear_model(design, y, tol, model, {rss, df, res, h});
    *svd = fit.decomposed;
    *rank = fit.rank;
    report.conclude(fit.code);
}
