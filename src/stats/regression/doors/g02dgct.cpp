// g02dgc: a linear model fitted to other values of the dependent variable.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

// Fits a model that is already factorised to new values y, without factorising the design again.
// The stored q, p and work are wrapped as a LinearModel, which refit_linear_model then uses. An
// rss above 0 must be there on entry, as it is handed on to the refit.
void g02dgc(Integer n, const double wt[], double* rss, Integer ip, Integer rank, double cov[], double q[], Integer tdq,
            Boolean svd, const double p[], const double y[], double b[], double se[], double res[], const double work[],
            XelError* fail)
{
    const xel::Report report("g02dgc", fail);
    if (!report.at_least("ip", ip, 1) || !report.spans("n", n, "ip", ip) || !report.above("rank", rank, 0)) return;
    if (svd && rank > ip) return report.error<XE_SVD_RANK_GT_IP>(rank, ip);
    // Without svd the model must have full rank. With ip = 3, a rank of 2 is accepted with svd and
    // refused without.
    if (!svd && rank != ip) return report.error<XE_SVD_RANK_NE_IP>(rank, ip);
    if (!report.spans("tdq", tdq, "ip+1", std::int64_t{ip} + 1) || !report.above("rss", *rss, 0.0, "0.0e0") ||
        !weights_usable(report, n, wt, "0"))
        return;
    // p and work are only read.
    const LinearModel model =
        stored_model(n, ip, {q, tdq}, const_cast<double*>(p), const_cast<double*>(work), b, se, cov);
    if (refit_linear_model(model, svd, rank, wt, y, res, *rss)) report.success();
    else report.out_of_memory();
}
