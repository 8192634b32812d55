// g07cac: the means of two samples compared.
#include <cmath>

#include "stats/basic/distributions.hpp"
#include "xel/g07.h"

using namespace xel::stats;

namespace {

// Compares two means by a t test and a confidence interval. One of two estimators gives the
// standard error and its degrees of freedom, from which g07cac derives the statistic, its
// probability and the limits.
struct MeanDifference {
    double error, df;  // its standard error and the degrees of freedom of that
};
// Pools the variances weighted by nx - 1 and ny - 1. With 5 values each and both deviations 2, df
// is 8, the pooled deviation 2 and the error about 1.265.
MeanDifference with_common_variance(double nx, double ny, double xstd, double ystd)
{
    const double df = nx + ny - 2.0;
    const double deviation = std::hypot(std::sqrt((nx - 1.0) / df) * xstd, std::sqrt((ny - 1.0) / df) * ystd);
    return {deviation * std::sqrt(1.0 / nx + 1.0 / ny), df};
}
MeanDifference with_two_variances(double nx, double ny, double xstd, double ystd)
{
    const double of_x = xstd / std::sqrt(nx), of_y = ystd / std::sqrt(ny), error = std::hypot(of_x, of_y);
    const double share = of_x / error * (of_x / error), rest = of_y / error * (of_y / error);
    // Squared shares of the variance give Welch's degrees of freedom: equal shares of 0.5 with 5
    // values each give 1 / 0.125 = 8. The floor is 1.
    return {error, std::fmax(1.0, 1.0 / (share * share / (nx - 1.0) + rest * rest / (ny - 1.0)))};
}

}  // namespace

void g07cac(Xel_TailProbability tail, Xel_PopVar equal, Integer nx, Integer ny, double xmean, double ymean, double xstd,
            double ystd, double clevel, double* t, double* df, double* prob, double* dl, double* du, XelError* fail)
{
    const xel::Report report("g07cac", fail);
    if (!report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail, Xel_TwoTail}) ||
        !report.one_of("equal", equal, {Xel_PopVarEqual, Xel_PopVarNotEqual}) || !report.at_least("nx", nx, 2) ||
        !report.at_least("ny", ny, 2) || !report.above("xstd", xstd, 0.0, "0.0") ||
        !report.above("ystd", ystd, 0.0, "0.0") || !report.above("clevel", clevel, 0.0, "0.0") ||
        !report.below("clevel", clevel, 1.0, "1.0"))
        return;
    // Both estimators must keep the same signature for this choice to compile.
    const auto estimate = equal == Xel_PopVarEqual ? with_common_variance : with_two_variances;
    const MeanDifference estimated = estimate(nx, ny, xstd, ystd);
    const double difference = xmean - ymean;
    *t = difference / estimated.error;
    *df = estimated.df;
    *prob = probability(student_tails(*t, *df), tail == Xel_TwoTail ? Xel_TwoTailSignif : tail, *t);

    const Deviate deviate = student_deviate(symmetric_level(Xel_TwoTailConfid, clevel), *df);
    // By now t, df and prob are set, but dl and du are not.
    if (deviate.outcome != Deviate::found) return report.error<XE_INTERNAL_ERROR>();
    *dl = difference - deviate.value * estimated.error;
    *du = difference + deviate.value * estimated.error;
    report.success();
}
