#include "optim/dense_qp/violations.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], WorkingSet& set, double gradient[])
{
    Violations found;
    std::fill_n(gradient, set.n, 0.0);
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        if (set.state[j] > state::free) continue;
        const double value = constraints.value(j, x, ax), tolerance = constraints.tolerance(j);
        const double below = constraints.bl[j] - value, above = value - constraints.bu[j];
        double slope = weight[j];
        // A value that is no number satisfies nothing.
        if (constraints.has_lower(j) && !(below <= tolerance)) {
            set.state[j] = state::below;
            found.sum += slope * below;
            slope = -slope;
        } else if (constraints.has_upper(j) && !(above <= tolerance)) {
            set.state[j] = state::above;
            found.sum += slope * above;
        } else {
            set.state[j] = state::free;
            continue;
        }
        ++found.count;
        if (j < set.n) gradient[j] += slope;
        else axpy(set.n, slope, &constraints.a(j - set.n, 0), gradient);
    }
    if (found.count > 0) set.enter_frame(Columns::all, gradient);
    return found;
}

void add_normal(WorkingSet& set, std::ptrdiff_t j, double weight, double work[])
{
    if (j < set.n) {
        std::fill_n(work, set.n, 0.0);
        work[j] = 1.0;
    } else {
        std::copy_n(&set.a(j - set.n, 0), set.n, work);
    }
    set.enter_frame(Columns::all, work);
    axpy(set.n, weight, work, set.vectors[0]);
}

WorstError find_worst_error(const LinearConstraints& constraints, const Integer state[], const double x[],
                            const double ax[])
{
    WorstError worst;
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        const Integer is = state[j];
        if (is < state::free || is == state::temporary) continue;
        const double value = constraints.value(j, x, ax);
        const double error = is != state::free ? std::fabs(value - constraints.bound(j, is))
                                               : std::max(constraints.has_lower(j) ? constraints.bl[j] - value : 0.0,
                                                          constraints.has_upper(j) ? value - constraints.bu[j] : 0.0);
        worst.tolerable = worst.tolerable && error <= constraints.tolerance(j);
        if (error > worst.size) {
            worst.size = error;
            worst.constraint = j;
        }
    }
    return worst;
}

}  // namespace xel::optim
