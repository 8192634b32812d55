#include "optim/small/starting_intervals.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"

namespace xel::optim {

namespace {

// How much of the gradient, and of the step against it that the curvatures suggest, may be rounding errors.
struct Cancellation {
    double largest_slope = 0.0, largest_error = precision;
    double step = 0.0, step_error = precision;

    void add(double slope, double error, double curvature)
    {
        largest_slope = std::max(largest_slope, std::fabs(slope));
        largest_error = std::max(largest_error, error);
        step += slope * slope / curvature;
        step_error += std::fabs(slope) * error / curvature;
    }
    // Turned so that a NaN counts as too much.
    bool is_tolerable() const { return largest_error <= 0.1 * 2.0 * largest_slope && step_error <= 0.1 * step; }
};

}  // namespace

Integer find_starting_estimates(const CallersObjective& objective, double x[], const StartingEstimates& found)
{
    const std::ptrdiff_t n = objective.n;
    const auto& [intervals, curvatures, g, f] = found;
    const Workspace<double> scratch(n);
    if (!scratch) return XE_ALLOC_FAIL;

    double start = 0.0;
    if (!objective.value(x, start, scratch)) return XE_USER_STOP;
    *f = start;
    const double size = std::fabs(start), noise = 4.0 * size + 1.0;
    const auto error_of = [&](double h) { return precision * (3.0 * (2.0 * size + 1.0) / h + 1.0); };
    const auto on_both_sides = [&](std::ptrdiff_t j, double h, double& ahead, double& behind) {
        const double x_j = x[j];
        x[j] = x_j + h;
        bool go_on = objective.value(x, ahead, scratch);
        x[j] = x_j - h;
        go_on = go_on && objective.value(x, behind, scratch);
        x[j] = x_j;
        return go_on;
    };

    const double h = 30.0 * std::sqrt(precision * noise);
    Cancellation cancellation;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double ahead = 0.0, behind = 0.0;
        if (!on_both_sides(j, h, ahead, behind)) return XE_USER_STOP;
        curvatures[j] = std::max(0.01, std::fabs(ahead + behind - 2.0 * start) / (h * h));
        g[j] = (ahead - behind) / (2.0 * h);
        intervals[j] = std::sqrt(6.0 * precision * noise / curvatures[j]);
        cancellation.add(g[j], error_of(intervals[j]), curvatures[j]);
    }
    if (cancellation.is_tolerable()) return XE_NOERROR;

    // Central differences with wider intervals for the slopes that are hardly known.
    cancellation = {};
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double error = error_of(intervals[j]);
        if (!(error <= 0.1 * std::fabs(g[j]))) {
            const double wide = std::pow(intervals[j], 0.6666);
            double ahead = 0.0, behind = 0.0;
            if (!on_both_sides(j, wide, ahead, behind)) return XE_USER_STOP;
            g[j] = (ahead - behind) / (2.0 * wide);
            error = error_of(wide);
        }
        cancellation.add(g[j], error, curvatures[j]);
    }
    return cancellation.is_tolerable() ? XE_NOERROR : XE_CANCEL_ERR;
}

}  // namespace xel::optim
