// How the special functions hold and evaluate what they tabulate: polynomials on short intervals, which keep all digits
// in plain powers and need few terms. tools/special_tables.py writes the tables.
#pragma once

#include <cstddef>

namespace xel::special {

// Adds the terms from Index on, each Step-th, of a polynomial in the power of t that belongs to Step.
template <std::size_t Index, std::size_t Step, std::size_t Terms>
constexpr double every(const double (&c)[Terms], double t_power)
{
    if constexpr (Index + Step < Terms) return c[Index] + t_power * every<Index + Step, Step>(c, t_power);
    else return c[Index];
}

// c[0] + c[1] t + c[2] t^2 + ...: Horner's rule in four strands, which the processor works on abreast. The constant
// term comes last, so that hardly more than its addition is rounded where the rest is small.
template <std::size_t Terms>
constexpr double polynomial(const double (&c)[Terms], double t)
{
    if constexpr (Terms < 6) {
        return every<0, 1>(c, t);
    } else {
        const double t2 = t * t, t4 = t2 * t2;
        const double odd = every<1, 4>(c, t4) + t2 * every<3, 4>(c, t4);
        const double even = every<2, 4>(c, t4) + t2 * every<4, 4>(c, t4);
        return c[0] + t * (odd + t * even);
    }
}

// A function on the interval from lower to lower + Cells * width, both ends included. Each cell has a polynomial in
// powers of the distance from its middle.
template <std::size_t Cells, std::size_t Terms>
struct Piecewise {
    double lower, width;
    double coefficients[Cells][Terms];

    // A NaN gives NaN.
    constexpr double operator()(double x) const
    {
        if constexpr (Cells == 1) {
            return polynomial(coefficients[0], x - (lower + 0.5 * width));
        } else {
            const double position = (x - lower) * (1.0 / width);
            const int cell = position < Cells ? static_cast<int>(position) : static_cast<int>(Cells) - 1;
            return polynomial(coefficients[cell], x - (lower + (cell + 0.5) * width));
        }
    }
};

}  // namespace xel::special
