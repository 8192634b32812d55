/*
 * Evaluates the solution and its derivative between the ends of the last accepted step.
 * interpolate finds room for the coefficients, has form_interpolant make them if there is a new
 * step or another nwant, and then evaluates the polynomial at t. It relies on what take_step
 * leaves in the record: the old point in y_old and scratch, the slopes of the stages, told and
 * hold, and the mark outdated, which says that a step has been taken since.
 */
#include "ode/rk_interpolant.hpp"

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "ode/stage_sum.hpp"

namespace xel::ode {
namespace {

// The slopes of all stages of the 4(5) pair. The last extra stage takes the column of the second one, which no
// interpolant needs.
struct AllStages {
    AllStages(std::ptrdiff_t n, const RkStep& at, double* tenth)
        : slopes{at.yp_old,         at.stages,         at.stages + n, at.stages + 2 * n, at.stages + 3 * n,
                 at.stages + 4 * n, at.stages + 5 * n, at.yp,         at.stages + 6 * n, tenth,
                 at.stages},
          extra{at.stages + 6 * n, tenth, at.stages}
    {
    }
    const double* slopes[11];
    double* extra[3];  // stages 9 to 11
};

// The coefficients of the cubic find room in the columns of the stages; the 4(5) pair needs its stages. The stages that
// are there already stay when the array grows.
bool provide_coefficients(Xel_RK_State& s, Integer nwant)
{
    if (s.pair.method_no == 1) return true;
    if (s.interp_work == nullptr || nwant > s.interp_cap) {
        // The first neq elements hold the tenth stage, and up to five vectors of nwant follow.
        // With neq = 3 and nwant = 2 that makes 13 elements: P_2 begins at 3 and P_6 at 11.
        if (!resize(s.interp_work, 5 * std::ptrdiff_t{nwant} + s.problem.neq)) return false;
        s.interp_cap = nwant;
    }
    s.interp_offset = s.problem.neq;
    return true;
}

}  // namespace

void RkInterpolant::match_ends(const double y_old[], const double yp_old[])
{
    double *const p2 = power(2), *const p3 = power(3);
    for (std::ptrdiff_t k = 0; k < n_; ++k) {
        // At the start of the step s is -1, so P_2 - P_3 must equal a, and matching the old slope
        // gives b = P_3. For y = t^3 from 0 to 1: change = 1, a = 3 - 1 = 2, b = 2 - (1 - 0) = 1,
        // hence P_2 = 3 and P_3 = 1, which is (1 + s)^3 - 1 without its linear term 3 s.
        const double change = y_[k] - y_old[k], a = h_ * yp_[k] - change, b = a - (change - h_ * yp_old[k]);
        p2[k] = a + b;
        p3[k] = b;
    }
}

void RkInterpolant::combine(const Xel_RK_Pair& pair, const double* const slopes[11])
{
    for (Integer m = 2; m <= degree_; ++m) {
        StageSum sum_of_stages;
        for (Integer j = 0; j < 11; ++j) sum_of_stages.add(pair.interp_coef[j][m - 1], slopes[j]);
        sum_of_stages.with([n = n_, h = h_, p = power(m)](auto sum) {
#pragma GCC ivdep
            for (std::ptrdiff_t k = 0; k < n; ++k) p[k] = h * sum(k);
        });
    }
}

void RkInterpolant::solution(double t, double y[]) const
{
    // Runs from -1 at the start of the step to 0 at its end: for a step from 1 to 1.5, t = 1.25
    // gives -0.5. A t outside the step isn't refused but extrapolates.
    const double s = (t - t_) / h_;
    for (std::ptrdiff_t k = 0; k < n_; ++k) {
        double sum = power(degree_)[k] * s;
        for (Integer m = degree_ - 1; m >= 2; --m) sum = (sum + power(m)[k]) * s;
        y[k] = (h_ * yp_[k] + sum) * s + y_[k];
    }
}

void RkInterpolant::derivative(double t, double yp[]) const
{
    const double s = (t - t_) / h_;
    for (std::ptrdiff_t k = 0; k < n_; ++k) {
        // Differentiating by s brings down the factor m of each power; the division by h below
        // turns the result into a derivative by t.
        double sum = degree_ * power(degree_)[k] * s;
        for (Integer m = degree_ - 1; m >= 2; --m) sum = (m * power(m)[k] + sum) * s;
        yp[k] = (h_ * yp_[k] + sum) / h_;
    }
}

void form_interpolant(System& f, Integer neq, Xel_RK_Progress& progress, const Xel_RK_Pair& pair, const RkStep& at,
                      bool new_step, double tenth[], double argument[], RkInterpolant& interpolant)
{
    if (pair.method_no == 1) return interpolant.match_ends(at.y_old, at.yp_old);

    const std::ptrdiff_t n = neq;
    const AllStages all(n, at, tenth);
    // The extra stages cost calls of f, so they are evaluated once for each step; another nwant
    // only combines them anew. They need all neq components, since f does, even if fewer are
    // wanted.
    for (Integer i = 8; new_step && i < 11; ++i) {
        StageSum slope;
        for (Integer j = 0; j < i; ++j) slope.add(pair.a[i][j], all.slopes[j]);
        slope.with([=, h = progress.hold, y_old = at.y_old](auto sum) {
#pragma GCC ivdep
            for (std::ptrdiff_t k = 0; k < n; ++k) argument[k] = y_old[k] + h * sum(k);
        });
        f(neq, progress.told + pair.c[i] * progress.hold, argument, all.extra[i - 8]);
        count(progress.n_evals);
    }
    interpolant.combine(pair, all.slopes);
}

Integer interpolate(System f, Xel_RK_State& s, double t, Integer nwant, double y[], double yp[])
{
    // Must be read before the call is recorded below. If the memory can't be had, the mark stays,
    // and the next call still knows that the step is new.
    const bool new_step = call_of(s, RkFunction::interpolant) == call::outdated;
    if (!provide_coefficients(s, nwant)) return XE_ALLOC_FAIL;

    const RkVectors at(s);
    const bool in_stages = s.pair.method_no == 1;
    RkInterpolant interpolant(s.progress, s.pair, at.y, at.yp, nwant,
                              in_stages ? at.stages : s.interp_work + s.interp_offset);
    // The vectors lie nwant apart, so another nwant makes the stored ones useless even within the
    // same step.
    if (new_step || nwant != s.interp_nwant) {
        form_interpolant(f, s.problem.neq, s.progress, s.pair, {at.y, at.yp, at.y_old, at.scratch, at.stages}, new_step,
                         s.interp_work, at.weights, interpolant);
        s.interp_nwant = nwant;
    }
    if (y != nullptr) interpolant.solution(t, y);
    if (yp != nullptr) interpolant.derivative(t, yp);
    update_statistics(s);
    call_of(s, RkFunction::interpolant) = call::succeeded;
    const bool is_finite = (y == nullptr || all_finite(nwant, y)) && (yp == nullptr || all_finite(nwant, yp));
    return is_finite ? XE_NOERROR : XE_INTERNAL_ERROR;
}

}  // namespace xel::ode
