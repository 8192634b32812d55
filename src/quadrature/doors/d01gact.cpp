// d01gac: integrates a function that is given by a table of its values.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "xel/d01.h"

namespace {

bool accept_abscissae(const xel::Report& report, Integer n, const double x[])
{
    if (x[1] == x[0]) return report.refuse<XE_QUAD_FIRST_TWO_PTS_EQL>("x", "x", 0, x[0], "x", 1, x[1]);
    const bool increasing = x[1] > x[0];
    for (Integer k = 1; k < n; ++k) {
        if (increasing ? x[k] > x[k - 1] : x[k] < x[k - 1]) continue;
        if (increasing) report.error<XE_NOT_STRICTLY_INCREASING>("x", "x", k - 1, x[k - 1], "x", k, x[k]);
        else report.error<XE_NOT_STRICTLY_DECREASING>("x", "x", k - 1, x[k - 1], "x", k, x[k]);
        return false;
    }
    return true;
}

// The cubic through four neighbouring points. With each further point the first one is given up.
class Cubic {
public:
    explicit Cubic(double value) : y_{0.0, 0.0, 0.0, value} {}

    // Adds the point at this distance from the last one. Until there are four points, the differences that need more
    // than there are mean nothing.
    void add(double length, double value)
    {
        shift(y_, value);
        shift(h_, length);
        shift(first_, (y_[3] - y_[2]) / length);
        shift(second_, (first_[2] - first_[1]) / (h_[1] + h_[2]));
        third_ = (second_[1] - second_[0]) / total_length();
    }

    double third_difference() const { return third_; }

    // The integrals over the three intervals.
    double first_integral() const { return end_integral(y_[0], h_[0], h_[1], first_[0], second_[0]); }
    double middle_integral() const
    {
        const double h = h_[1];
        return h * (y_[1] + y_[2]) / 2.0 - h * h * h * (second_[0] + second_[1] + (h_[0] - h_[2]) * third_) / 12.0;
    }
    // The first integral of the mirrored cubic.
    double last_integral() const { return -end_integral(y_[3], -h_[2], -h_[1], first_[2], second_[1]); }

    // The errors of the three integrals where the fourth difference is 1; for the middle interval half of it, which
    // counts with the differences on both sides.
    double first_error() const { return end_error(h_[0], h_[2]); }
    double middle_error() const
    {
        const double h = h_[1];
        return h * h * h * (5.0 * ((h_[2] + h_[0]) * h + 2.0 * h_[2] * h_[0]) + 2.0 * h * h) / 120.0;
    }
    double last_error() const { return end_error(h_[2], h_[0]); }

private:
    template <std::size_t size>
    static void shift(double (&row)[size], double next)
    {
        std::copy(row + 1, row + size, row);
        row[size - 1] = next;
    }
    double total_length() const { return h_[0] + h_[1] + h_[2]; }
    double end_integral(double y, double h, double next_h, double first, double second) const
    {
        return h * (y + h * (first / 2.0 - h * (second / 6.0 - (h + 2.0 * next_h) * third_ / 12.0)));
    }
    double end_error(double h, double far_h) const
    {
        return -h * h * h * ((5.0 * far_h + 3.0 * h) * h + 10.0 * h_[1] * total_length()) / 60.0;
    }

    double y_[4], h_[3] = {}, first_[3] = {}, second_[2] = {}, third_ = 0.0;
};

// An infinite or undefined integral is the fault of a value, or of their size.
void report_non_finite(const xel::Report& report, Integer n, const double x[], const double y[])
{
    const double* const bad = std::find_if_not(y, y + n, [](double value) { return std::isfinite(value); });
    const Integer k = bad - y;
    if (k < n) report.error<XE_QUAD_BAD_SUBDIV>(x[k], x[k]);
    else report.error<XE_QUAD_BAD_SUBDIV>(x[0], x[n - 1]);
}

}  // namespace

// P. E. Gill and G. F. Miller, An algorithm for the integration of unequally spaced data, 1972.
void d01gac(Integer n, const double x[], const double y[], double* ans, double* er, XelError* fail)
{
    const xel::Report report("d01gac", fail);
    *ans = *er = 0.0;
    if (!report.at_least("n", n, 4) || !accept_abscissae(report, n, x)) return;

    // Lengths are measured in a power of 2 near that of the range, so that no difference over- or underflows.
    const double scale = std::exp2(-std::max(std::ilogb(x[n - 1] - x[0]), -1000));
    Cubic cubic(y[0]);
    const auto add_point = [&](Integer i) { cubic.add((x[i] - x[i - 1]) * scale, y[i]); };
    for (Integer i = 1; i < 4; ++i) add_point(i);

    double integral = cubic.first_integral();
    integral += cubic.middle_integral();
    double error = 0.0, fourth_difference = 0.0;
    double interval_errors = cubic.first_error() + 2.0 * cubic.middle_error();  // waiting for their fourth difference
    for (Integer i = 4; i < n; ++i) {
        const double third_difference = cubic.third_difference();
        add_point(i);
        fourth_difference = (cubic.third_difference() - third_difference) / ((x[i] - x[i - 4]) * scale);
        integral += cubic.middle_integral();
        error += fourth_difference * (interval_errors + cubic.middle_error());
        interval_errors = cubic.middle_error();
    }
    integral += cubic.last_integral();
    error += fourth_difference * (interval_errors + cubic.last_error());

    *er = error / scale;
    *ans = (integral + error) / scale;
    if (!std::isfinite(*ans)) return report_non_finite(report, n, x, y);
    report.success();
}
