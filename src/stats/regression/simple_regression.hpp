// The line through data in a plane, with a constant or through the origin.
#pragma once

#include <cmath>

#include "frame/report.hpp"
#include "stats/regression/argument_checks.hpp"
#include "xel/types.h"

namespace xel::stats {

struct Plane {
    bool constant;
    Integer n;
    const double *x, *y;
    const double* weights;  // null: all are 1

    template <class Term>
    double sum(Term term) const
    {
        double total = 0.0;
        for (Integer i = 0; i < n; ++i)
            if (weights == nullptr) total += term(i);
            else if (weights[i] > 0.0) total += weights[i] * term(i);
        return total;
    }
};

// Means, 0 for a line through the origin, and sums of squares and products about them.
struct PlaneSums {
    double weight, x_mean = 0.0, y_mean = 0.0, xx, xy, yy;

    explicit PlaneSums(const Plane& data)
    {
        weight = data.sum([](Integer) { return 1.0; });
        if (data.constant) {
            x_mean = mean(data, data.x);
            y_mean = mean(data, data.y);
        }
        const auto dx = [&](Integer i) { return data.x[i] - x_mean; };
        const auto dy = [&](Integer i) { return data.y[i] - y_mean; };
        xx = data.sum([&](Integer i) { return dx(i) * dx(i); });
        xy = data.sum([&](Integer i) { return dx(i) * dy(i); });
        yy = data.sum([&](Integer i) { return dy(i) * dy(i); });
    }

private:
    // By deviations from a value, which are exactly 0 if all are equal.
    double mean(const Plane& data, const double values[]) const
    {
        Integer first = 0;
        while (first < data.n - 1 && data.weights != nullptr && !(data.weights[first] > 0.0)) ++first;
        return values[first] + data.sum([&](Integer i) { return values[i] - values[first]; }) / weight;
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
    // About the means, where nothing cancels.
    double at(double x) const { return y_mean + slope * (x - x_mean); }
    double residual(double x, double y) const { return (y - y_mean) - slope * (x - x_mean); }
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
