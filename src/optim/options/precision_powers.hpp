// Powers of the machine precision: what the optimisers take for rounding errors, and their usual tolerances. The last
// digits mean nothing, but long runs depend on them: they stay as they are.
#pragma once

namespace xel::optim {

inline constexpr double eps_02 = 0.0006444167610108391;    // precision^0.2
inline constexpr double eps_025 = 0.0001026735396839473;   // precision^0.25
inline constexpr double eps_03 = 1.6358754751653308e-05;   // precision^0.3
inline constexpr double eps_033 = 5.43407046497038e-06;    // precision^0.33
inline constexpr double eps_067 = 2.0450732723498044e-11;  // precision^0.67
inline constexpr double eps_08 = 1.7245163286169544e-13;   // precision^0.8
inline constexpr double eps_09 = 4.3777476614379635e-15;   // precision^0.9

}  // namespace xel::optim
