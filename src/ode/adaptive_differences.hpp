// Derivatives by differences, whose increments adapt to the functions and to the size of each variable.
#pragma once

#include <cstddef>

namespace xel::ode {

// How far a variable is displaced. The increment is kept from one point to the next, where it mostly fits again: then
// two evaluations are enough.
class DifferenceIncrement {
public:
    // For a variable whose values are typically of this size.
    explicit DifferenceIncrement(double size);

    // derivatives[i * stride] := that of function i < count by x, where the functions have the values at_x.
    // evaluate(values) finds them for the x of the moment. above and below have an element for each function. False
    // when they aren't finite however small the increment is. x is as before in the end.
    template <class Evaluate>
    bool differentiate(double& x, std::ptrdiff_t count, const double at_x[], double above[], double below[],
                       double derivatives[], std::ptrdiff_t stride, Evaluate evaluate)
    {
        const double kept = x;
        begin(kept);
        do {
            x = kept + value_;
            evaluate(above);
            x = kept - value_;
            evaluate(below);
            x = kept;
            seen_ = {};
            for (std::ptrdiff_t i = 0; i < count; ++i) {
                derivatives[i * stride] = (above[i] - below[i]) / (2.0 * value_);
                compare(at_x[i], above[i], below[i]);
            }
            judge();
        } while (state_ == State::adapting);
        return state_ == State::settled;
    }

private:
    enum class State { adapting, settled, failed };

    void begin(double x);
    void compare(double at_x, double above, double below);
    void judge();
    void change_to(double increment);

    double size_, value_;
    // The search for the increment at the present point:
    State state_ = State::adapting;
    double x_ = 0.0, most_ = 0.0;
    int trials_ = 0;
    bool was_reduced_ = false;
    // The largest values that any function has: its steepness, what rounding does to that, and how far the differences
    // to both sides are from their mean, in units of that.
    struct {
        double steepness = 0.0, rounding = 0.0, error = 1.0;
    } seen_;
};

}  // namespace xel::ode
