// What the public solvers for systems have in common.
#pragma once

#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "roots/hybrid_method.hpp"

namespace xel::roots {

// Where the caller's Jacobian goes; no place is needed where there is none.
struct CallersMatrix {
    double* a = nullptr;
    Integer stride = 0;
};

// Where the search creeps or gets stuck, units may be the reason: the equation with the largest numbers hides the
// others, and the variable with the largest ones makes the steps. Creeping, it goes on from where it is with weights
// for the equations. Stuck, it starts once more with units of its own, and with what is left of the evaluations. Where
// that finds no solution, the better point stays. space has 4 n elements.
inline Integer solve_in_any_unit(CallersSystem system, Integer n, HybridOptions options, HybridArrays arrays,
                                 double space[])
{
    double *const x = arrays.x, *const f = arrays.f;
    double *const start = space, *const kept_x = start + n, *const kept_f = kept_x + n, *const weight = kept_f + n;
    std::copy_n(x, n, start);
    HybridCounts counts;
    options.ends_creeping = true;
    Integer ending = solve_system(system, n, options, arrays, counts);

    options.ends_creeping = false;
    arrays.weight = weight;
    const auto is_solved = [](Integer how) { return how == hybrid::converged || how == hybrid::tolerance_too_small; };
    const auto search_further = [&](bool anew) {
        std::copy_n(x, n, kept_x);
        std::copy_n(f, n, kept_f);
        if (anew) {
            std::copy_n(start, n, x);
            options.own_scale = false;
            options.most_evaluations -= counts.evaluations;
            counts = {};
        }
        const Integer how = solve_system(system, n, options, arrays, counts);
        if (!is_solved(how) && !(norm(n, f) < norm(n, kept_f))) {
            std::copy_n(kept_x, n, x);
            std::copy_n(kept_f, n, f);
        }
        return how;
    };
    if (ending == hybrid::creeping) ending = search_further(false);
    const bool got_stuck = ending == hybrid::stuck || ending == hybrid::stuck_with_new_jacobians;
    if (!got_stuck || counts.evaluations >= options.most_evaluations) return ending;
    const Integer second = search_further(true);
    return is_solved(second) || second < 0 ? second : ending;
}

inline void solve_equations(const Report& report, CallersSystem system, Integer n, double x[], double f[],
                            CallersMatrix jacobian, double xtol)
{
    report.errnum(0);
    const bool differences = !system.has_jacobian();
    if (!report.above("n", n, 0)) return;
    if (!differences && !report.spans("tdfjac", jacobian.stride, "n", n)) return;
    if (!report.at_least("xtol", xtol, 0.0, "0.0")) return;

    const Workspace<double> vectors(10, n), r(n, n / 2 + 1), own_jacobian(differences ? n : 0, n);
    if (!vectors || !r || !own_jacobian) return report.out_of_memory();
    const auto vector = [&](std::ptrdiff_t k) { return vectors + k * n; };
    std::fill_n(vector(0), n, 1.0);

    HybridOptions options{.xtol = xtol, .most_evaluations = (differences ? 200 : 100) * (n + 1)};
    options.differences = {n - 1, n - 1, 0.0};
    const HybridArrays arrays{.x = x,
                              .f = f,
                              .q = differences ? own_jacobian : jacobian.a,
                              .stride = differences ? n : jacobian.stride,
                              .r = r,
                              .scale = vector(0),
                              .qtf = vector(1),
                              .step = vector(2),
                              .point = vector(3),
                              .image = vector(4),
                              .residual = vector(5)};
    const Integer ending = solve_in_any_unit(system, n, options, arrays, vector(6));

    if (ending < 0) return report.errnum(ending).error<XE_USER_STOP>(ending);
    switch (ending) {
        case hybrid::converged:
            return report.success();
        case hybrid::too_many_evaluations:
            return report.error<XE_TOO_MANY_FUNC_EVAL>(differences ? "200*(n+1)" : "100*(n+1)");
        case hybrid::tolerance_too_small:
            return report.error<XE_XTOL_TOO_SMALL>(xtol);
        default:
            return report.error<XE_NO_IMPROVEMENT>();
    }
}

}  // namespace xel::roots
