// Steps of a polynomial's coefficients that can't leave what is stable.
//
// 1 - c_1 z - ... - c_order z^order is stable where its partial autocorrelations a_1, ..., a_order are inside of -1 and
// 1 (Barndorff-Nielsen and Schou 1973). Steps lead through these, and near the edge through the logarithm of their
// distance from it: where a season hardly changes, a root of the autoregression and one of the moving average come to
// the unit circle together, one as the square of the other, and a straight step leaves that path at once.
#pragma once

#include "xel/types.h"

namespace xel::stats {

// False if the step had to be cut short, as it may use up only a part of the distance from the edge.
bool take_stable_step(Integer order, const double from[], const double step[], double to[]);
// Row j receives the derivatives of the coefficients by the j-th element of a step. work has `order` elements.
void find_step_directions(Integer order, const double c[], double directions[], double work[]);
// Moves coefficients near the edge a little way inside. False if they aren't near it. work has `order` elements.
bool take_off_edge(Integer order, double c[], double work[]);

}  // namespace xel::stats
