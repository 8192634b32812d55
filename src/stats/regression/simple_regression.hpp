// The line through data in a plane, with a constant or through the origin.
#pragma once

#include <cmath>

#include "frame/report.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/argument_checks.hpp"
#include "xel/types.h"

namespace xel::stats {

// The data are seen in units in which their squares are in range, and so is all that is computed from them.
class Plane {
public:
    Plane(bool constant, Integer n, const double x[], const double y[], const double weights[])
        : constant(constant), n(n), weights(weights), x_unit(unit_of(x)), y_unit(unit_of(y)), x_(x), y_(y)
    {
    }
    double x(Integer i) const { return x_[i] / x_unit; }
    double y(Integer i) const { return y_[i] / y_unit; }
    bool takes_part(Integer i) const { return weights == nullptr || weights[i] > 0.0; }

    template <class Term>
    double sum(Term term) const
    {
        double total = 0.0;
        for (Integer i = 0; i < n; ++i)
            if (weights == nullptr) total += term(i);
            else if (weights[i] > 0.0) total += weights[i] * term(i);
        return total;
    }

    const bool constant;
    const Integer n;
    const double* const weights;  // null: all are 1
    const double x_unit, y_unit;

private:
    double unit_of(const double values[]) const
    {
        double largest = 0.0;
        for (Integer i = 0; i < n; ++i)
            if (takes_part(i) && std::fabs(values[i]) > largest) largest = std::fabs(values[i]);
        return unit_for_squares(largest);
    }

    const double *const x_, *const y_;
};

// Means, 0 for a line through the origin, and sums of squares and products about them.
struct PlaneSums {
    double weight, x_mean = 0.0, y_mean = 0.0, xx, xy, yy;

    explicit PlaneSums(const Plane& data)
    {
        weight = data.sum([](Integer) { return 1.0; });
        if (data.constant) {
            x_mean = mean(data, [&](Integer i) { return data.x(i); });
            y_mean = mean(data, [&](Integer i) { return data.y(i); });
        }
        const auto dx = [&](Integer i) { return data.x(i) - x_mean; };
        const auto dy = [&](Integer i) { return data.y(i) - y_mean; };
        xx = data.sum([&](Integer i) { return dx(i) * dx(i); });
        xy = data.sum([&](Integer i) { return dx(i) * dy(i); });
        yy = data.sum([&](Integer i) { return dy(i) * dy(i); });
    }

private:
    // The mean by deviations from a value, which are exactly 0 if all are equal.
    template <class Value>
    double mean(const Plane& data, Value value) const
    {
        Integer first = 0;
        while (first < data.n - 1 && !data.takes_part(first)) ++first;
        return value(first) + data.sum([&](Integer i) { return value(i) - value(first); }) / weight;
    }
};

struct Line {
    double slope, constant, x_mean, y_mean;

    explicit Line(const PlaneSums& sums)
        : slope(sums.xy / sums.xx),
          constant(sums.y_mean - slope * sums.x_mean),
          x_mean(sums.x_mean),
          y_mean(sums.y_mean)
    {
    }
    // The height of the line at x, from the means, where nothing cancels.
    double at(double x) const { return y_mean + slope * (x - x_mean); }
    double residual(double x, double y) const { return (y - y_mean) - slope * (x - x_mean); }
    double sum_of_squares(const Plane& data) const
    {
        return data.sum([&](Integer i) {
            const double left = residual(data.x(i), data.y(i));
            return left * left;
        });
    }
};

// What the two public functions ask of the model and the weights.
inline bool size_usable(const Report& report, Xel_RegressionMean mean, Integer n)
{
    return report.one_of("mean", mean, {Xel_AboutMean, Xel_AboutZero}) &&
           report.at_least("n", n, mean == Xel_AboutMean ? 2 : 1);
}
inline bool weights_suffice(const Report& report, const Plane& data)
{
    if (data.weights == nullptr) return true;
    Integer positive = 0;
    for (Integer i = 0; i < data.n; ++i) positive += data.weights[i] > 0.0;
    const bool negative = first_negative(data.n, data.weights) < data.n, few = positive < 1 + data.constant;
    if (negative) report.error<XE_NEG_WEIGHT>();
    else if (few) report.error<XE_WT_LOW>();
    return !negative && !few;
}

}  // namespace xel::stats
