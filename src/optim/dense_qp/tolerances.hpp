// Powers of the machine precision that the dense solvers measure by.
#pragma once

#include <cmath>

namespace xel::optim {

inline constexpr double eps_08 = 1.7245163286169544e-13;  // precision^0.8
inline constexpr double eps_09 = 4.3777476614379669e-15;  // precision^0.9

inline constexpr double far_away = 1e6;

// What counts of an objective's size where its gradient is judged, whose terms have the given size: far from the origin
// the objective outgrows them and would make any slope look small.
inline double objective_size(double value, double terms)
{
    const double size = std::fabs(value), most = far_away * terms;
    return size > most ? most : size;
}

}  // namespace xel::optim
