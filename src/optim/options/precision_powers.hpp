// Powers of the machine precision: what the optimisers take for rounding errors, and their usual tolerances.
#pragma once

namespace xel::optim {

inline constexpr double eps_02 = 0.00064441676101083925;  // precision^0.2
inline constexpr double eps_08 = 1.7245163286169544e-13;  // precision^0.8
inline constexpr double eps_09 = 4.3777476614379669e-15;  // precision^0.9

}  // namespace xel::optim
