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
    const double x_unit = data.x_unit, y_unit = data.y_unit;
    *b = line.slope / x_unit * y_unit;
    if (data.constant) *a = line.constant * y_unit;
    *df = freedom_left(sums.weight, data.constant ? 2.0 : 1.0, n);
    if (*df == 0.0) return wt != nullptr ? report.error<XE_SW_LOW>() : report.error<XE_ZERO_DOF_RESID>();
    const double left = line.sum_of_squares(data), variance = left / *df;
    *rss = left * y_unit * y_unit;
    *rsq = (sums.yy - left) / sums.yy;
    *err_b = std::sqrt(variance / sums.xx) / x_unit * y_unit;
    if (data.constant)
        *err_a = std::sqrt((1.0 / sums.weight + sums.x_mean * sums.x_mean / sums.xx) * variance) * y_unit;
    if (left == 0.0) report.warning<XW_RSS_EQ_ZERO>();
    else report.success();
}
