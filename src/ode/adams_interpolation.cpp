/*
 * Evaluates the solution and its derivative inside the last step from what the step left behind,
 * without calling f. Integrals of the step's polynomials are built by recurrence up to the order
 * k, then combined with the columns of phi. A correction scaled by double_integral() ties the
 * result to the solution at both ends of the step.
 */
#include "ode/adams_interpolation.hpp"

namespace xel::ode {
namespace {

// The double integral that the step's own coefficients imply; some of these integrals are kept, others follow from w.
double double_integral(const AdamsStepEnd& end)
{
    const Integer k = end.k_last;
    if (k <= end.gi_count) return end.g_interp[k - 1];
    // The starting value for k = 2 is 1 / (3 * 4) = 1/12. A kept entry of w replaces it and
    // shortens the recurrence.
    double value = 1.0 / ((k + 1.0) * (k + 2.0));
    Integer first = 2;
    if (end.v_count > 0) {
        const Integer kept = end.v_pending[end.v_count - 1];
        value = end.w[kept - 1];
        first = k - kept + 3;
    }
    for (Integer i = first; i <= k; ++i) value = end.w[k + 1 - i] - end.alpha[i - 1] * value;
    return value;
}

}  // namespace

void interpolate(const AdamsStepEnd& end, double t, Integer nwant, double y[], double yp[])
{
    const Integer k = end.k_last;
    // s runs from 0 at the beginning of the step to 1 at its end. At s = 0 the g, the integrals
    // and sigma are all 0, so y comes out as y_before.
    const double h = end.t - end.t_before, s = (t - end.t_before) / h, beyond = s - 1.0;

    double integrals[13] = {}, g[13], c[13];
    double power = s;
    for (Integer q = 0; q <= k; ++q) {
        power *= s;
        integrals[q] = power / ((q + 1.0) * (q + 2.0));
    }
    g[0] = s;
    g[1] = 0.5 * s * s;
    c[0] = 1.0;
    c[1] = s;
    for (Integer i = 1; i < k; ++i) {
        const double alpha = end.alpha[i], gamma = 1.0 + beyond * alpha;
        // Rising q lets the update work in place, since entry q + 1 is still the old one when it
        // is read. Each round needs one entry fewer, and the last leaves entries 0 and 1 ready for
        // sigma. The arrays of 13 hold orders up to 12.
        for (Integer q = 0; q < k - i + 1; ++q) integrals[q] = gamma * integrals[q] - alpha * integrals[q + 1];
        g[i + 1] = integrals[0];
        c[i + 1] = gamma * c[i];
    }

    const double implied = double_integral(end);
    const double sigma = (integrals[1] - beyond * integrals[0]) / implied, rho = beyond * c[k] / implied;
    std::fill_n(y, nwant, 0.0);
    std::fill_n(yp, nwant, 0.0);
    for (Integer i = k; i >= 0; --i) {
        const double own = i > 0 ? end.gcoef[i] - end.gcoef[i - 1] : end.gcoef[0];
        const double of_y = (i > 0 ? g[i] - g[i - 1] : g[0]) - sigma * own;
        const double of_yp = (i > 0 ? c[i] - c[i - 1] : c[0]) + rho * own;
        const double* const phi = end.phi + i * end.n;
#pragma GCC ivdep
        for (std::ptrdiff_t l = 0; l < nwant; ++l) {
            y[l] += of_y * phi[l];
            yp[l] += of_yp * phi[l];
        }
    }
    for (std::ptrdiff_t l = 0; l < nwant; ++l) {
        y[l] = (1.0 - sigma) * end.y_before[l] + sigma * end.y[l] + h * y[l];
        yp[l] += rho / h * (end.y_before[l] - end.y[l]);
    }
}

}  // namespace xel::ode
