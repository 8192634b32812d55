// g02cbc: confidence limits of a simple linear regression.
#include "stats/basic/distributions.hpp"
#include "stats/regression/simple_regression.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

bool is_confidence(const xel::Report& report, const char* name, double level)
{
    return report.below(name, level, 1.0, "1.0") && report.above(name, level, 0.0, "0.0");
}

double two_sided_deviate(double confidence, double df)
{
    return student_deviate(symmetric_level(Xel_TwoTailConfid, confidence), df).value;
}

}  // namespace

void g02cbc(Xel_RegressionMean mean, Integer n, const double x[], const double y[], const double wt[], double clm,
            double clp, double yhat[], double yml[], double ymu[], double yl[], double yu[], double h[], double res[],
            double* rms, XelError* fail)
{
    const xel::Report report("g02cbc", fail);
    const Plane data{mean == Xel_AboutMean, n, x, y, wt};
    if (!size_usable(report, mean, n) || !is_confidence(report, "clm", clm) || !is_confidence(report, "clp", clp) ||
        !weights_suffice(report, data))
        return;
    const PlaneSums sums(data);
    if (sums.xx == 0.0) return report.error<XE_X_IDEN>();

    const Line line(sums);
    const double unit = data.y_unit;
    for (Integer i = 0; i < n; ++i) {
        yhat[i] = line.at(data.x(i)) * unit;
        res[i] = line.residual(data.x(i), data.y(i)) * unit;
    }
    const double df = sums.weight - (data.constant ? 2.0 : 1.0);
    if (wt == nullptr && df == 0.0) return report.error<XE_ZERO_DOF_RESID>();
    if (!(df >= 1.0)) return report.error<XE_SW_LOW>();  // Student's t has no fewer
    const double variance = line.sum_of_squares(data) / df, deviation = std::sqrt(variance) * unit;
    *rms = variance * unit * unit;

    const double of_mean = two_sided_deviate(clm, df) * deviation, of_new = two_sided_deviate(clp, df) * deviation;
    for (Integer i = 0; i < n; ++i) {
        const double distance = data.x(i) - sums.x_mean;
        const double share = (data.constant ? 1.0 / sums.weight : 0.0) + distance * distance / sums.xx;
        yml[i] = yhat[i] - of_mean * std::sqrt(share);
        ymu[i] = yhat[i] + of_mean * std::sqrt(share);
        yl[i] = yhat[i] - of_new * std::sqrt(share + 1.0);
        yu[i] = yhat[i] + of_new * std::sqrt(share + 1.0);
        h[i] = wt == nullptr ? share : wt[i] == 0.0 ? 0.0 : wt[i] * share;
    }
    if (variance == 0.0) report.warning<XW_RMS_EQ_ZERO>();
    else report.success();
}
