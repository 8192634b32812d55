// Powers of the machine precision that the dense solvers measure by.
#pragma once

#include <algorithm>
#include <cmath>

namespace xel::optim {

inline constexpr double eps_08 = 1.7245163286169544e-13;  // precision^0.8
inline constexpr double eps_09 = 4.3777476614379669e-15;  // precision^0.9

inline constexpr double far_away = 1e6;

// A sum is nothing but rounding errors, those of the direction that it belongs to included, where its terms cancel to
// this part of their size.
inline constexpr double cancelled = 1e-10;

// What a gradient is judged beside, whose terms have the given size: the objective and the working set's factor T, whose
// largest element is dtmax. Far from the origin or in other units these outgrow the terms, and would make any slope look
// small; rounding errors are proportional to the terms, and this allows for many of them.
inline double size_beside_gradient(double value, double dtmax, double terms)
{
    constexpr double allowance = 1e3;
    const double size = std::max(1.0 + std::fabs(value), dtmax), most = allowance * terms;
    return size > most && most > 0.0 ? most : size;
}

}  // namespace xel::optim
