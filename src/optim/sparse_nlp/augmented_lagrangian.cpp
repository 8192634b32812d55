/*
 * Works out what the rows add to a merit function; the objective itself isn't in these sums.
 * choose_slacks sets the violations e for new row values, and adapt_penalties reads them to fit
 * rho to a step and returns the rows' slope at its start. value and slope then add up the same
 * terms further along, with the penalties chosen by then.
 */
#include "optim/sparse_nlp/augmented_lagrangian.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

AugmentedLagrangian::AugmentedLagrangian(Integer rows)
    : rows_(rows), memory_(array(y, rows), array(e, rows), array(rho_, rows))
{
    if (!memory_) return;
    std::fill_n(y, rows, 0.0);
    std::fill_n(e, rows, 0.0);
    // first_penalty is still 0 here, so a caller who sets it has to call reset_penalties again for
    // it to count.
    reset_penalties();
}

void AugmentedLagrangian::reset_penalties()
{
    std::fill_n(rho_, rows_, first_penalty);
    penalty = norm(rows_, rho_);
    damping_ = 1.0;
    rising_ = true;
}

void AugmentedLagrangian::choose_slacks(const double value[], const double lower[], const double upper[], double price,
                                        double slack[])
{
    for (Integer i = 0; i < rows_; ++i) {
        const double s = slack[i], now = value[i] - s, reach = 10.0 * (std::fabs(now) + 1.0);
        largest_row_ = std::max(largest_row_, std::fabs(value[i]));
        const double at_upper = value[i] - upper[i], at_lower = value[i] - lower[i];  // the violations there
        // The bounds change places, as e = value - slack. For value 3, slack 2 and bounds 0 and 2,
        // e lies in 1 to 3; y = 4 and rho = 2 then give e = 2 and slack 1.
        double low = std::max(now - reach, at_upper), high = std::min(now + reach, at_lower), multiplier = y[i];
        // A slack beyond a bound may stay there where its multiplier draws it on.
        if (price > 0.0 && s >= upper[i] && s > lower[i]) {
            if (y[i] <= 0.0) low = now - reach;
            if (y[i] < 0.0) {
                high = at_upper;
                multiplier += price;
            }
        } else if (price > 0.0 && s <= lower[i]) {
            if (y[i] >= 0.0) high = now + reach;
            if (y[i] > 0.0) {
                low = at_lower;
                multiplier -= price;
            }
        }
        // The least of rho e^2 / 2 - multiplier * e is at multiplier / rho. With hardly any
        // penalty there is no such point to divide for, so the violation stays as it is.
        if (std::fabs(multiplier) <= negligible) e[i] = std::min(std::max(low, 0.0), high);
        else if (rho_[i] < negligible) e[i] = now;
        else e[i] = std::min(std::max(multiplier / rho_[i], low), high);
        slack[i] = value[i] - e[i];
    }
}

double AugmentedLagrangian::adapt_penalties(const double dy[], const double change[], double slope, double curvature)
{
    constexpr double most = 1.0 / precision;
    // Rounding errors of the rows would ask for penalties without end.
    const double least_violation = negligible * largest_row_;
    const auto square = [&](Integer i) { return std::fabs(e[i]) > least_violation ? e[i] * e[i] : 0.0; };
    double rows_slope = 0.0;
    ScaledSum sum;
    for (Integer i = 0; i < rows_; ++i) {
        rows_slope -= dy[i] * e[i] + y[i] * change[i];
        sum.add(square(i));
    }
    const double length = sum.norm();
    // Along the step the function falls by half the curvature. Where there is hardly any, a fall as steep as the rise
    // without penalties keeps it from a standstill.
    const double rise = slope + rows_slope;
    // Along a step with change = -e the penalties take the sum of rho_i e_i^2 off the slope. For
    // rise 3 and curvature 2 that has to be 3 + max(1, 3) = 6, which leaves -3; a single row with
    // e = 2 needs rho = 1.5.
    const auto [needed, failed] = safe_quotient(rise + std::max(0.5 * curvature, rise), length);
    if (!failed && std::fabs(needed) <= most) {
        for (Integer i = 0; i < rows_; ++i) {
            const double least = length > 0.0 ? std::max(needed * square(i) / length, 0.0) : 0.0;
            // A penalty falls to a geometric mean, and only where that more than halves it: 16
            // becomes 4 if damping_ and largest_row_ are 1 and least is 0.
            const double lowered = std::sqrt(rho_[i] * (damping_ / largest_row_ + least));
            rho_[i] = std::max(least, lowered < 0.5 * rho_[i] ? lowered : rho_[i]);
        }
        const double before = penalty;
        penalty = norm(rows_, rho_);
        if (rising_ ? penalty < before : penalty > before) {
            damping_ = std::min(2.0 * damping_, 1.0 / negligible);
            rising_ = !rising_;
        }
    }
    // Comes after the update, so that the slope returned is that of the new penalties.
    for (Integer i = 0; i < rows_; ++i) rows_slope += rho_[i] * e[i] * change[i];
    return rows_slope;
}

double AugmentedLagrangian::value(double alfa, const double dy[], const double violation[]) const
{
    double sum = 0.0;
    for (Integer i = 0; i < rows_; ++i) sum += cost(i, alfa, dy, violation[i]);
    return sum;
}

double AugmentedLagrangian::slope(double alfa, const double dy[], const double violation[], const double change[]) const
{
    double sum = 0.0;
    for (Integer i = 0; i < rows_; ++i)
        sum += (rho_[i] * violation[i] - (y[i] + alfa * dy[i])) * change[i] - dy[i] * violation[i];
    return sum;
}

}  // namespace xel::optim::sparse
