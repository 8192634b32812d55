#include "optim/dense_qp/violations.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// Adds the normal of constraint j, times weight, to the gradient.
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

}  // namespace

Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], Integer state[], double gradient[])
{
    const std::ptrdiff_t n = constraints.n;
    Violations found;
    std::fill_n(gradient, n, 0.0);
    for (std::ptrdiff_t j = 0; j < constraints.count(); ++j) {
        if (state[j] > state::free) continue;
        const bool is_known = j < n || ax != nullptr;
        const double value = is_known ? constraints.value(j, x, ax) : dot(n, &constraints.a(j - n, 0), x);
        const double below = constraints.bl[j] - value, above = value - constraints.bu[j];
        double slope = weight[j];
        // A value that is no number satisfies nothing.
        if (constraints.has_lower(j) && !constraints.tolerates(j, below, x)) {
            state[j] = state::below;
            found.sum += slope * below;
            slope = -slope;
        } else if (constraints.has_upper(j) && !constraints.tolerates(j, above, x)) {
            state[j] = state::above;
            found.sum += slope * above;
        } else {
            state[j] = state::free;
            continue;
        }
        ++found.count;
        if (j < n) gradient[j] += slope;
        else axpy(n, slope, &constraints.a(j - n, 0), gradient);
    }
    return found;
}

Violations find_violations(const LinearConstraints& constraints, const double weight[], const double x[],
                           const double ax[], WorkingSet& set, double gradient[])
{
    const Violations found = find_violations(constraints, weight, x, ax, set.state, gradient);
    if (found.count > 0) set.enter_frame(Columns::all, gradient);
    return found;
}

void add_violation(WorkingSet& set, std::ptrdiff_t j, const double weight[], double work[])
{
    add_normal(set, j, set.state[j] == state::below ? -weight[j] : weight[j], work);
}

void drop_violation(WorkingSet& set, std::ptrdiff_t j, const double weight[], double work[])
{
    add_normal(set, j, set.state[j] == state::below ? weight[j] : -weight[j], work);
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
        worst.tolerable = worst.tolerable && constraints.tolerates(j, error, x);
        if (error > worst.size) {
            worst.size = error;
            worst.constraint = j;
        }
    }
    return worst;
}

}  // namespace xel::optim
