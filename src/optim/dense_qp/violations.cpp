/*
 * Measures how far a point x is from its bounds and general constraints. One pass marks the
 * violated constraints outside of the working set in their states and sums them up with a
 * gradient; the other reads those states, passes over what is marked as violated, and finds the
 * largest error among the rest.
 */
#include "optim/dense_qp/violations.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], Integer state[], double gradient[], bool keeps)
{
    const std::ptrdiff_t n = constraints.n;
    Violations found;
    bool is_feasible = true;
    // Only an error beyond tolerance clears is_feasible; a constraint that is merely kept on its
    // old side doesn't.
    const auto is_violated = [&](std::ptrdiff_t j, double error, Integer side) {
        // A value that is no number satisfies nothing.
        const bool counts = !constraints.tolerates(j, error, x);
        is_feasible = is_feasible && !counts;
        return counts || (keeps && state[j] == side && error >= 0.0);
    };
    std::fill_n(gradient, n, 0.0);
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        if (state[j] > state::free) continue;
        const bool is_known = j < n || ax != nullptr;
        const double value = is_known ? constraints.value(j, x, ax) : dot(n, &constraints.a(j - n, 0), x);
        const double below = constraints.bl[j] - value, above = value - constraints.bu[j];
        const Integer before = state[j];
        double slope = weight[j];
        if (constraints.has_lower(j) && is_violated(j, below, state::below)) {
            state[j] = state::below;
            found.sum += slope * below;
            // Below its bound a violation shrinks as the value grows. With weight 2, bound 3 and
            // value 1 the sum gets 4 and the slope is -2.
            slope = -slope;
        } else if (constraints.has_upper(j) && is_violated(j, above, state::above)) {
            state[j] = state::above;
            found.sum += slope * above;
        } else {
            state[j] = state::free;
            continue;
        }
        ++found.count;
        if (state[j] == before) ++found.lasting;
        if (j < n) gradient[j] += slope;
        else axpy(n, slope, &constraints.a(j - n, 0), gradient);
    }
    // Here only kept constraints can be left, all within tolerance. A second pass without keeps
    // frees them and clears sum and gradient; it can't recur again.
    return keeps && is_feasible ? find_violations(constraints, weight, x, ax, state, gradient, false) : found;
}

WorstError find_worst_error(const LinearConstraints& constraints, const Integer state[], const double x[],
                            const double ax[])
{
    WorstError worst;
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        const Integer is = state[j];
        if (is < state::free || is == state::temporary) continue;
        const double value = constraints.value(j, x, ax);
        // A free constraint inside its bounds has a negative error: value 2 between 0 and 5 gives
        // -2, which never exceeds size.
        const double error = is != state::free ? std::fabs(value - constraints.bound(j, is))
                                               : std::max(constraints.has_lower(j) ? constraints.bl[j] - value : 0.0,
                                                          constraints.has_upper(j) ? value - constraints.bu[j] : 0.0);
        // Judged for each constraint, since the largest error may be tolerable where a smaller one
        // isn't.
        worst.tolerable = worst.tolerable && constraints.tolerates(j, error, x);
        if (error > worst.size) {
            worst.size = error;
            worst.constraint = j;
        }
    }
    return worst;
}

}  // namespace xel::optim
