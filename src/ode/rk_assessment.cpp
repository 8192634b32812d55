/*
 * The last main step is repeated in equal smaller steps that carry the second solution from its
 * start to its end. The recorded maximum and the sums change only when the whole step has passed,
 * whereas second.y may already have moved on when the result is false.
 */
#include "ode/rk_assessment.hpp"

#include "ode/rk_step.hpp"

namespace xel::ode {
namespace {

constexpr double doubtful_share = 0.1;  // of tol: from here on an error of the second integration isn't small
constexpr double parted = 0.1;          // relative: the solutions have one digit in common

}  // namespace

bool assess_step(System& f, Xel_RK_State& s, const double y[], double tol, const double weights[],
                 const RkSecondary& second)
{
    const std::ptrdiff_t n = s.problem.neq;
    const double end = s.progress.t, steps = s.constants.n_sec;
    double t = end - s.progress.hold;
    const double step = s.progress.hold / steps;
    if (!(std::fabs(step) >= smallest_step(s, t, end))) return false;

    const double step_tol = tol / steps;
    Integer doubtful = 0;
    for (Integer left = s.constants.n_sec - 1; left >= 0; --left) {
        double h = step;
        const double error = try_step(
            f, s, t, {second.y, second.yp, second.stages, weights, second.y_new, second.error}, step_tol, h, nullptr);
        if (!(error < step_tol)) return false;
        // Errors that get here are below tol / steps, so this can only matter with fewer than ten
        // steps; one doubtful error per main step is let through.
        if (error > doubtful_share * tol && ++doubtful > 1) return false;

        // Counting back from the end avoids accumulated rounding, and the last t is exactly end.
        t = end - step * left;
        std::copy_n(second.y_new, n, second.y);
        if (s.constants.fsal) {
            std::copy_n(second.stages + (s.constants.last_slot - 1) * n, n, second.yp);
        } else {
            f(s.problem.neq, t, second.y, second.yp);
            count(s.assessment.n_evals_sec);
        }
    }

    const auto difference = [&](std::ptrdiff_t k) { return (second.y[k] - y[k]) / weights[k]; };
    const double largest = largest_of(n, difference);
    // The negated comparison also turns away a NaN.
    if (!(largest <= parted)) return false;
    if (largest > s.assessment.max_err) {
        s.assessment.max_err = largest;
        s.assessment.t_max_err = end;
    }
    for (std::ptrdiff_t k = 0; k < n; ++k) second.sums[k] += difference(k) * difference(k);
    return true;
}

}  // namespace xel::ode
