#include "ode/adaptive_differences.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"

namespace xel::ode {

DifferenceIncrement::DifferenceIncrement(double size) : size_(size), value_(std::sqrt(precision) * size) {}

// The displaced variable must be a number, so that the increment is what it is taken for.
void DifferenceIncrement::change_to(double increment) { value_ = (x_ + increment) - x_; }

void DifferenceIncrement::begin(double x)
{
    state_ = State::adapting;
    trials_ = 0;
    was_reduced_ = false;
    x_ = std::fabs(x);
    most_ = std::max(size_, x_);
    change_to(std::clamp(value_, precision * most_, most_));
}

void DifferenceIncrement::compare(double at_x, double above, double below)
{
    const double forward = (above - at_x) / value_, backward = (at_x - below) / value_;
    const double steepness = larger(std::fabs(forward), std::fabs(backward));
    const double rounding =
        precision * (steepness * (x_ + value_) + 0.5 * (std::fabs(below) + std::fabs(above))) / value_;
    const double deviation = 0.5 * std::fabs(backward - forward);
    seen_.steepness = larger(seen_.steepness, steepness);
    seen_.rounding = larger(seen_.rounding, rounding);
    seen_.error = larger(seen_.error, rounding == 0.0 ? deviation : deviation / rounding);
}

// The error of a difference to one side should be some 100 times that of rounding: their mean is then far better, and
// rounding hardly matters.
void DifferenceIncrement::judge()
{
    constexpr double low = 10.0, wanted = 100.0, high = 1000.0, enough_digits = 1e-8;
    constexpr int most_trials = 60, free_trials = 5;
    const double old = value_, least = precision * most_, error = seen_.error;
    ++trials_;
    if (!std::isfinite(error)) {
        change_to(std::max(1e-3 * old, least));
        was_reduced_ = true;
        if (!(value_ < old)) state_ = State::failed;
        return;
    }
    // Functions that are odd about x show no error at any increment. So the increment doesn't grow beyond what rounding
    // asks for.
    const double usual = std::cbrt(precision) * most_;
    const double needed = seen_.rounding == 0.0 ? 0.0 : old * seen_.rounding / (enough_digits * seen_.steepness);
    const double bound = std::clamp(needed, usual, most_);
    change_to(std::clamp(std::sqrt(wanted / error) * old, least, bound));
    was_reduced_ = was_reduced_ || value_ < old;
    const bool fits = error >= low && error <= high;
    const bool stays = std::fabs(old / value_ - 1.0) <= 0.001;
    const bool is_near_bound = error < low && old <= 10.0 * bound && old >= 0.1 * bound;
    const bool wavers = trials_ > free_trials && was_reduced_;
    if (fits || stays || is_near_bound || wavers || trials_ == most_trials) state_ = State::settled;
}

}  // namespace xel::ode
