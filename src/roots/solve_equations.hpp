// What the public solvers for systems have in common.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "roots/hybrid_method.hpp"

namespace xel::roots {

// Where the caller's Jacobian goes; no place is needed when he has none.
struct CallersMatrix {
    double* a = nullptr;
    Integer stride = 0;
};

// A variable that starts at 0 tells no unit, and beside large numbers the usual difference doesn't show in f. unit[j]
// becomes the first size whose difference does, or 1. Returns the flag that the caller's function left. f and displaced_f
// have n elements.
inline Integer find_units_at_zero(CallersSystem system, Integer n, double x[], double unit[], double f[],
                                  double displaced_f[], Integer& evaluations)
{
    constexpr double growth = 0x1p13, largest_unit = 0x1p60;
    constexpr double least_change = 0x1p-34;  // leaves 5 digits of a difference
    Integer flag = want::values;
    const auto evaluate = [&](double values[]) {
        ++evaluations;
        system(n, x, values, nullptr, n, &flag);
        return flag >= 0;
    };
    const auto change_shows = [&] {
        bool shows = false;
        for (std::ptrdiff_t i = 0; i < n; ++i)
            shows = shows || std::fabs(displaced_f[i] - f[i]) > least_change * std::fabs(f[i]);
        return shows;
    };

    std::fill_n(unit, n, 1.0);
    if (std::find(x, x + n, 0.0) == x + n || !evaluate(f)) return flag;
    flag = want::derivatives;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (x[j] != 0.0) continue;
        bool shows = false;
        for (double size = 1.0; !shows && size < largest_unit; size *= growth) {
            x[j] = std::sqrt(precision) * size;
            if (!evaluate(displaced_f)) return flag;
            shows = change_shows();
            if (shows) unit[j] = size;
        }
        x[j] = 0.0;
    }
    return flag;
}

// Where the search got stuck, units may be the reason: the equation with the largest numbers hides the others, and the
// variable with the largest ones makes the steps. So it starts once more with units of its own, and with what is left
// of the evaluations. Without success there, the first point and verdict stay. space has 5 n elements.
inline Integer solve_in_any_unit(CallersSystem system, Integer n, HybridOptions options, HybridArrays arrays,
                                 double space[])
{
    double *const x = arrays.x, *const f = arrays.f;
    double *const start = space, *const first_x = start + n, *const first_f = first_x + n;
    std::copy_n(x, n, start);
    HybridCounts counts;
    const Integer ending = solve_system(system, n, options, arrays, counts);
    const bool got_stuck = ending == hybrid::stuck || ending == hybrid::stuck_with_new_jacobians;
    if (!got_stuck || counts.evaluations == 1 || counts.evaluations >= options.most_evaluations) return ending;

    std::copy_n(x, n, first_x);
    std::copy_n(f, n, first_f);
    std::copy_n(start, n, x);
    options.own_scale = false;
    arrays.weight = first_f + n;
    Integer second = 0;
    if (!system.has_jacobian()) {
        double* const unit = arrays.weight + n;
        second = find_units_at_zero(system, n, x, unit, f, arrays.residual, counts.evaluations);
        options.differences.unit = unit;
    }
    options.most_evaluations -= counts.evaluations;
    if (second >= 0) second = solve_system(system, n, options, arrays, counts);
    if (second == hybrid::converged) return second;
    std::copy_n(first_x, n, x);
    std::copy_n(first_f, n, f);
    return second < 0 ? second : ending;
}

inline void solve_equations(const Report& report, CallersSystem system, Integer n, double x[], double f[],
                            CallersMatrix jacobian, double xtol)
{
    report.errnum(0);
    const bool differences = !system.has_jacobian();
    if (!report.above("n", n, 0)) return;
    if (!differences && !report.spans("tdfjac", jacobian.stride, "n", n)) return;
    if (!report.at_least("xtol", xtol, 0.0, "0.0")) return;

    const Workspace<double> vectors(11, n), r(n, n / 2 + 1), own_jacobian(differences ? n : 0, n);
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
