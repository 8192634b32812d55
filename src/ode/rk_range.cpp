/*
 * Carries the integration to a point of output: it takes whole steps until t_want is reached or
 * passed, and interpolates back if it was passed. start_range must come first, since integrate_to
 * only enlarges what it finds in sizes.
 */
#include "ode/rk_range.hpp"

#include "ode/rk_interpolant.hpp"

namespace xel::ode {

void start_range(Xel_RK_State& s, double t_want, double sizes[])
{
    // Kept here because integrate_to overwrites problem.tend for a pair without an interpolant.
    s.range_tend = s.problem.tend;
    s.range_tgot = s.problem.tstart;
    if (s.problem.hinit == 0.0) {
        const double end = s.pair.has_interp ? s.problem.tend : t_want;
        s.progress.h = std::max(std::min(std::fabs(s.progress.h), std::fabs(t_want - s.problem.tstart)),
                                smallest_step(s, s.problem.tstart, end));
    }
    const RkVectors at(s);
    for (std::ptrdiff_t k = 0; k < s.problem.neq; ++k) sizes[k] = std::fabs(at.y[k]);
}

RkOutcome integrate_to(System f, Xel_RK_State& s, double t_want, double* t, double y[], double yp[], double sizes[],
                       Integer& fault)
{
    const std::ptrdiff_t n = s.problem.neq;
    const auto include = [=](const double solution[]) {
        for (std::ptrdiff_t k = 0; k < n; ++k) sizes[k] = std::max(sizes[k], std::fabs(solution[k]));
    };
    // Without an interpolant a step must end at each point of output.
    if (!s.pair.has_interp) {
        s.problem.tend = t_want;
        // Otherwise take_step would refuse to go on from the previous point of output.
        s.progress.last = FALSE;
    }
    // The factor dir lets one test serve both directions. No step is taken if an earlier one
    // already passed t_want.
    while ((s.progress.t - t_want) * s.problem.dir < 0.0) {
        include(RkVectors(s).y);
        const RkOutcome outcome = take_step(f, s, t, y, yp);
        if (outcome.failed()) return outcome;
    }
    // The exact comparison works because a last step sets t to tend itself, not to a rounded sum.
    fault = s.progress.t == t_want ? XE_NOERROR : interpolate(f, s, t_want, s.problem.neq, y, yp);
    if (s.progress.t == t_want || fault != XE_NOERROR) {
        const RkVectors at(s);
        std::copy_n(at.y, n, y);
        std::copy_n(at.yp, n, yp);
    }
    if (fault != XE_NOERROR) return {RkEnding::refused};
    *t = t_want;
    include(y);
    return {};
}

}  // namespace xel::ode
