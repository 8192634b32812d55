// g02cac: simple linear regression.
#include "stats/regression/simple_regression.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02cac(Xel_RegressionMean mean, Integer n, const double x[], const double y[], const double wt[], double* a,
            double* b, double* err_a, double* err_b, double* rsq, double* rss, double* df, XelError* fail)
{
    const xel::Report report("g02cac", fail);
    const Plane data{mean == Xel_AboutMean, n, x, y, wt};
    if (!size_usable(report, mean, n) || !weights_suffice(report, data)) return;
    const PlaneSums sums(data);
    if (sums.xx == 0.0 || sums.yy == 0.0) return report.error<XE_X_OR_Y_IDEN>();

    const Line line(sums);
    *b = line.slope;
    if (data.constant) *a = line.constant;
    *df = sums.weight - (data.constant ? 2.0 : 1.0);
    if (!(*df > 0.0)) {
        *df = 0.0;
        return wt != nullptr ? report.error<XE_SW_LOW>() : report.error<XE_ZERO_DOF_RESID>();
    }
    *rss = data.sum([&](Integer i) {
        const double residual = line.residual(x[i], y[i]);
        return residual * residual;
    });
    *rsq = (sums.yy - *rss) / sums.yy;
    const double variance = *rss / *df;
    *err_b = std::sqrt(variance / sums.xx);
    if (data.constant) *err_a = std::sqrt((1.0 / sums.weight + sums.x_mean * sums.x_mean / sums.xx) * variance);
    if (*rss == 0.0) report.error<XW_RSS_EQ_ZERO>();
    else report.success();
}
