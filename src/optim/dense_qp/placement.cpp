/*
 * Moves x onto the working set by repeated correction and tells how well that went. Fixed
 * variables go to their bounds first, since the residuals of the general constraints depend on
 * them. Each pass then solves for a step from these residuals, and measures them anew from the
 * fresh A x for the next pass.
 */
#include "optim/dense_qp/placement.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

Placement place_on_set(const WorkingSet& set, const LinearConstraints& constraints, int passes, double x[], double ax[],
                       double step[], double residuals[])
{
    const std::ptrdiff_t n = set.n;
    for (std::ptrdiff_t k = set.nfree; k < n; ++k) {
        const std::ptrdiff_t j = set.kx[k] - 1;
        // A temporary member has no bound to go to, so its variable stays where it is.
        if (set.state[j] != state::temporary) x[j] = constraints.bound(j, set.state[j]);
    }

    const auto constraint = [&](std::ptrdiff_t k) { return n + set.kactiv[k] - 1; };
    const auto bound = [&](std::ptrdiff_t k) { return constraints.bound(constraint(k), set.state[constraint(k)]); };
    for (std::ptrdiff_t k = 0; k < set.nactiv; ++k)
        residuals[k] = bound(k) - dot(n, &constraints.a(set.kactiv[k] - 1, 0), x);

    // This stands when no general constraint is in the set: the bounds are met exactly.
    Placement placement{true, 0.0, 0.0};
    std::ptrdiff_t worst = 0;
    for (int pass = 0; pass < passes; ++pass) {
        if (set.nactiv > 0) {
            // Only the part along Y is filled, so the step has no component along Z.
            std::fill_n(step, n, 0.0);
            set.solve(residuals);
            std::copy_n(residuals, set.nactiv, step + set.nz());
            set.leave_frame(Columns::y, step);
            axpy(n, 1.0, step, x);
        }
        // Needed even without active rows, as ax has to match the x just changed.
        constraints.multiply(x, ax);
        if (set.nactiv == 0) break;

        for (std::ptrdiff_t k = 0; k < set.nactiv; ++k) residuals[k] = bound(k) - ax[set.kactiv[k] - 1];
        worst = index_of_largest(set.nactiv, residuals);
        placement.error = std::fabs(residuals[worst]);
        placement.satisfied = placement.error <= constraints.tolerance(constraint(worst));
        if (placement.satisfied) break;
    }
    placement.xnorm = norm(n, x);
    // No refinement gets below the rounding errors of A x.
    if (!placement.satisfied)
        placement.satisfied = placement.error <= error_of_sum * constraints.length(constraint(worst)) * placement.xnorm;
    return placement;
}

}  // namespace xel::optim
