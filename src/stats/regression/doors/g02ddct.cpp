// g02ddc: the estimates of a linear model that has been changed.
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02ddc(Integer n, Integer ip, double q[], Integer tdq, double* rss, double* df, double b[], double se[],
            double cov[], Boolean* svd, Integer* rank, double p[], double tol, XelError* fail)
{
    const xel::Report report("g02ddc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("ip", ip, 1) || !report.spans("n", n, "ip", ip) ||
        !report.spans("tdq", tdq, "ip+1", std::ptrdiff_t{ip} + 1) || !report.at_least("tol", tol, 0.0, "0.0e0"))
        return;
    double *u, *work;
    const xel::WorkArrays memory(xel::array(u, ip, ip), xel::array(work, ip));
    if (!memory) return report.out_of_memory();

    const LinearModel model = stored_model(n, ip, {q, tdq}, p, u, b, se, cov);
    const LinearFit fit = estimate(model, tol, work);
    *svd = fit.decomposed;
    *rank = fit.rank;
    if (fit.code != XE_NOERROR) return report.error(fit.code);

    if (!(*rss > 0.0)) {
        const auto beyond = xel::column(model.q, ip, 0);
        *rss = xel::dot(n - ip, beyond, beyond);
        if (fit.decomposed) *rss += xel::dot(ip - fit.rank, se + fit.rank, se + fit.rank);
    }
    *df = n - fit.rank;
    if (*df <= 0.0) return report.error<XE_DOF_LE_ZERO>();
    scale_covariances(ip, *rss / *df, cov, se);
    report.success();
}
