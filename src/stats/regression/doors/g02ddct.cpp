// g02ddc: the estimates of a linear model that has been changed.
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/linear_model.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02ddc(Integer n, Integer ip, double q[], Integer tdq, double* rss, double* df, double b[], double se[],
            double cov[], Boolean* svd, Integer* rank, double p[], double tol, XelError* fail)
{
    const xel::Report report("g02ddc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("ip", ip, 1) || !report.spans("n", n, "ip", ip) ||
        !report.spans("tdq", tdq, "ip+1", std::int64_t{ip} + 1) || !report.at_least("tol", tol, 0.0, "0.0e0"))
        return;
    const xel::Workspace<double> u(ip, ip);
    if (!u) return report.out_of_memory();

    const LinearModel model = stored_model(n, ip, {q, tdq}, p, u, b, se, cov);
    const LinearFit fit = estimate(model, false, tol);
    *svd = fit.decomposed;
    *rank = fit.rank;
    if (fit.code != XE_NOERROR) return report.error(fit.code);

    double variance = *rss, unit = 1.0;
    if (!(*rss > 0.0)) {
        const double residual = std::hypot(xel::norm(n - ip, xel::column(model.q, ip, 0)),
                                           fit.decomposed ? xel::norm(ip - fit.rank, se + fit.rank) : 0.0);
        unit = unit_for_squares(residual);
        variance = residual / unit * (residual / unit);
        *rss = variance * unit * unit;
    }
    *df = n - fit.rank;
    if (*df <= 0.0) {
        find_errors(model, fit, 1.0, 1.0);
        return report.error<XE_DOF_LE_ZERO>();
    }
    find_errors(model, fit, variance / *df, unit);
    report.success();
}
