// What the boundary-value solvers share: checks of the range and the mesh, and how they tell what came of it.
#pragma once

#include "frame/report.hpp"
#include "ode/boundary_solver.hpp"

namespace xel::ode {

inline bool is_increasing(const Report& report, std::ptrdiff_t points, const double x[])
{
    for (std::ptrdiff_t i = 1; i < points; ++i)
        if (!(x[i - 1] < x[i]))
            return report.refuse<XE_NOT_STRICTLY_INCREASING>("x", "x", i + 1, x[i], "x", i, x[i - 1]);
    return true;
}

// The range of a problem whose mesh may be left to the solver (np = 0).
struct BoundaryRange {
    Integer neq;
    double a, b;
    Integer mnp;  // the most points that the mesh may have
    Integer& np;  // the points that it has, 0 for a mesh of the solver's
    double* x;
    double* y;
    double tol;

    bool is_valid(const Report& report) const
    {
        if (!report.at_least("neq", neq, 2) || !report.above("tol", tol, 0.0, "0.0") ||
            !report.at_least("mnp", mnp, 32) || !report.above("b", b, "a", a))
            return false;
        if (np == 0 || (np >= 4 && np <= mnp)) return true;
        return report.refuse<XE_INT_RANGE_CONS_2>("np", np, "mnp", mnp, "np", "4 <= np <= mnp", "np = 0");
    }
    bool has_valid_mesh(const Report& report) const
    {
        if (np == 0) return true;
        if (a != x[0]) report.error<XE_LF_B_MESH>(a, x[0]);
        else if (b != x[np - 1]) report.error<XE_RT_B_MESH>(b, x[np - 1]);
        else return is_increasing(report, np, x);
        return false;
    }
    void fill_mesh() const
    {
        if (np != 0) return;
        np = 4;
        spread_evenly(np, x, a, b);
    }
    static void spread_evenly(std::ptrdiff_t points, double x[], double a, double b)
    {
        const double step = (b - a) / static_cast<double>(points - 1);
        for (std::ptrdiff_t k = 0; k < points - 1; ++k) x[k] = a + static_cast<double>(k) * step;
        x[points - 1] = b;
    }
    CallersMesh mesh() const { return {mnp, np, x, y}; }
};

// Solves, from the values that y holds, and reports. The estimate of the errors is not returned.
void solve_and_report(const Report& report, BoundaryProblem& problem, const BoundaryRange& range);

}  // namespace xel::ode
