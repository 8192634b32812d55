// g02caf_f: the whole analysis of a simple linear regression.
#include "frame/ifail.hpp"
#include "frame/machine.hpp"
#include "stats/regression/simple_regression.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// The quotient, kept within the range of numbers.
double guarded_statistic(double numerator, double denominator)
{
    const double size = std::fabs(numerator);
    const bool in_range =
        denominator <= 1.0 ? !(size >= denominator * xel::largest_double) : !(size < denominator * xel::smallest);
    return in_range ? numerator / denominator : denominator <= 1.0 ? xel::largest_double : 0.0;
}

}  // namespace

void g02caf_f(const Integer* n, const double x[], const double y[], double result[], Integer* ifail)
{
    const xel::IfailReport report("G02CAF", ifail);
    if (*n <= 2) return report.error(1);
    const Plane data{true, *n, x, y, nullptr};
    const PlaneSums sums(data);
    if (!(sums.xx > 0.0 && sums.yy > 0.0)) return report.error(2);

    const Line line(sums);
    const double count = *n, rss = line.sum_of_squares(data), variance = rss / (count - 2.0),
                 regression = sums.yy - rss;
    const double slope_error = std::sqrt(variance / sums.xx);
    const double constant_error = std::sqrt(variance * (1.0 / count + sums.x_mean * sums.x_mean / sums.xx));
    const auto x_unit = [&](double value) { return value * data.x_unit; };
    const auto y_unit = [&](double value) { return value * data.y_unit; };
    const auto slope_unit = [&](double value) { return value / data.x_unit * data.y_unit; };
    const auto square_unit = [&](double value) { return value * data.y_unit * data.y_unit; };
    const double all[] = {x_unit(sums.x_mean),
                          y_unit(sums.y_mean),
                          x_unit(std::sqrt(sums.xx / (count - 1.0))),
                          y_unit(std::sqrt(sums.yy / (count - 1.0))),
                          sums.xy / std::sqrt(sums.xx) / std::sqrt(sums.yy),
                          slope_unit(line.slope),
                          y_unit(line.constant),
                          slope_unit(slope_error),
                          y_unit(constant_error),
                          guarded_statistic(line.slope, slope_error),
                          guarded_statistic(line.constant, constant_error),
                          square_unit(regression),
                          1.0,
                          square_unit(regression),
                          guarded_statistic(regression, variance),
                          square_unit(rss),
                          count - 2.0,
                          square_unit(variance),
                          square_unit(sums.yy),
                          count - 1.0};
    std::copy(std::begin(all), std::end(all), result);
    report.success();
}
