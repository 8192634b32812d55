/*
 * Carries the epsilon table forward by one element a call, with all its state in the caller's
 * arrays and counters. A call walks from the newest element towards the oldest in steps of two,
 * rewrites the diagonal on the way and keeps the candidate with the least error. The diagonal is
 * then moved for the next call, and the result's error is taken from its distance to the last
 * three limits.
 */
#include "quadrature/epsilon_table.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace xel::quadrature {
namespace {

struct Difference {
    Difference(double newer, double older)
        : value(newer - older), negligible(std::abs(value) <= std::max(std::abs(newer), std::abs(older)) * precision)
    {
    }
    // Must stay declared before negligible, whose initializer reads it.
    double value;
    bool negligible;
};

double with_rounding(double value, double error) { return std::max(error, 0.5 * precision * std::abs(value)); }

}  // namespace

Limit extrapolate(double element[], Integer& count, double recent[3], Integer& calls)
{
    ++calls;
    const Integer old_count = count;
    const double newest = element[old_count - 1];
    Limit best{newest, no_estimate};
    if (old_count < EpsilonTable::fewest) return best;

    element[old_count + 1] = newest;
    // The huge value makes 1 / d1 vanish in the first column. Elements 1, 1.5 and 1.75 then give
    // d2 = 0.25 and d3 = 0.5, a curvature of 4 - 2 = 2 and the candidate 1.5 + 1/2 = 2.
    element[old_count - 1] = no_estimate;
    const Integer columns = (old_count - 1) / 2;
    for (Integer i = 0; i < columns; ++i) {
        double* const e = element + old_count - 1 - 2 * i;
        const double e0 = e[-2], e1 = e[-1], e2 = e[2];
        const Difference d2(e2, e1), d3(e1, e0);
        if (d2.negligible && d3.negligible) {
            element[old_count - 1] = newest;
            if (count == EpsilonTable::capacity) std::copy(element + 1, element + count--, element);
            return {e2, with_rounding(e2, std::abs(d2.value) + std::abs(d3.value))};
        }
        const Difference d1(e1, std::exchange(e[0], e1));
        const double curvature = 1.0 / d1.value + 1.0 / d2.value - 1.0 / d3.value;
        // Elements too close to each other, or an irregular table: the older part is dropped.
        if (d1.negligible || d2.negligible || d3.negligible || !(std::abs(curvature * e1) > 1e-4)) {
            count = 2 * i + 1;
            break;
        }
        e[0] = e1 + 1.0 / curvature;
        const double error = std::abs(d2.value) + std::abs(e[0] - e2) + std::abs(d3.value);
        if (error <= best.error) best = {e[0], error};
    }
    // Leaves a place for the next element within the capacity.
    count = std::min(count, EpsilonTable::capacity - 1);

    // Moves the new diagonal to where the last one stood: the next step looks for it there.
    for (Integer i = 0, k = 1 - old_count % 2; i <= columns; ++i, k += 2) element[k] = element[k + 2];
    if (count != old_count) std::copy(element + old_count - count, element + old_count, element);

    if (calls < 4) {
        recent[calls - 1] = best.value;
        best.error = no_estimate;
    } else {
        // A limit of 2 after 1.9, 1.95 and 2.01 gets the error 0.1 + 0.05 + 0.01 = 0.16.
        best.error = 0.0;
        for (Integer i = 3; i-- > 0;) best.error += std::abs(best.value - recent[i]);
        std::copy(recent + 1, recent + 3, recent);
        recent[2] = best.value;
    }
    return {best.value, with_rounding(best.value, best.error)};
}

}  // namespace xel::quadrature
