// The recurrence in the order that the modified Bessel functions share: f(next) = (2 order / z) f(order) + f(before),
// next being one below for I (with the factor as it stands) and one above for K. In these directions it is stable.
#pragma once

#include "special/wide_complex.hpp"

namespace xel::special {

class OrderRecurrence {
public:
    OrderRecurrence(Complex z, WideComplex before, WideComplex current)
        : two_over_z_(Complex{2.0, 0.0} / z), ceiling_(modulus(two_over_z_) < 0x1p400 ? 0x1p500 : 1.0)
    {
        if (before.power != 0 || current.power != 0 || ceiling_ == 1.0) {
            current = normalised(current);
            before.value = times_power_of_two(before.value, before.power - current.power);
        }
        before_ = before.value;
        current_ = current.value;
        power_ = current.power;
    }

    WideComplex before() const { return {before_, power_}; }
    WideComplex current() const { return {current_, power_}; }

    // Moves on by one order. order: that of the current member.
    void step(double order)
    {
        const Complex next = order * two_over_z_ * current_ + before_;
        before_ = current_;
        current_ = next;
        const double size = std::max(std::fabs(next.re), std::fabs(next.im));
        if (size > ceiling_) [[unlikely]] {
            const WideComplex brought_down = normalised(current());
            before_ = times_power_of_two(before_, power_ - brought_down.power);
            current_ = brought_down.value;
            power_ = brought_down.power;
        }
    }

private:
    Complex two_over_z_;
    double ceiling_;  // below it the next member can't overflow
    Complex before_, current_;
    std::int64_t power_;
};

}  // namespace xel::special
