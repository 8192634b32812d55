// d02gac: solves a boundary-value problem whose values are known at the ends.
#include "ode/boundary_call.hpp"
#include "xel/d02.h"

namespace {

// A problem whose conditions are values at the ends. The tables u and v have two columns, for the two ends.
class KnownValues : public xel::ode::BoundaryProblem {
public:
    // The two tables and comm are kept as bare pointers, so they must outlive the problem. Element
    // 2 * i + end of u and v belongs to component i at that end.
    KnownValues(Integer neq, Xel_ODE_System fcn, const double u[], const Integer v[], Xel_Comm* comm)
        : BoundaryProblem(neq), fcn_(fcn), u_(u), v_(v), comm_(comm)
    {
        // This is the number of conditions at the start, which for_each_known puts first.
        left_conditions = static_cast<Integer>(known(0));
    }
    // A zero in v marks the value in u as a condition; a nonzero entry leaves it as an estimate,
    // used for the first approximation alone.
    std::ptrdiff_t known(int end) const
    {
        std::ptrdiff_t count = 0;
        for (std::ptrdiff_t i = 0; i < n; ++i) count += v_[2 * i + end] == 0;
        return count;
    }
    void slopes(double x, const double y[], double f[]) override { fcn_(static_cast<Integer>(n), x, y, f, comm_); }
    void conditions(const double ya[], const double yb[], double g[]) override
    {
        for_each_known([=, this](std::ptrdiff_t condition, std::ptrdiff_t i, int end) {
            g[condition] = (end == 0 ? ya : yb)[i] - u_[2 * i + end];
        });
    }
    bool condition_jacobians(const double[], const double[], double by_start[], double by_end[]) override
    {
        std::fill_n(by_start, n * n, 0.0);
        std::fill_n(by_end, n * n, 0.0);
        // The same walk as in conditions() keeps row numbers equal in both. With n = 2 and v = {0,
        // 1, 1, 0}, row 0 is y[0] at the start and row 1 is y[1] at the end.
        for_each_known([=, this](std::ptrdiff_t condition, std::ptrdiff_t i, int end) {
            (end == 0 ? by_start : by_end)[condition * n + i] = 1.0;
        });
        return true;
    }

private:
    // Numbers the conditions from 0, the start before the end.
    template <class Body>
    void for_each_known(Body body) const
    {
        std::ptrdiff_t condition = 0;
        for (int end = 0; end < 2; ++end)
            for (std::ptrdiff_t i = 0; i < n; ++i)
                if (v_[2 * i + end] == 0) body(condition++, i, end);
    }

    Xel_ODE_System fcn_;
    const double* u_;
    const Integer* v_;
    Xel_Comm* comm_;
};

bool as_many_as_equations(const xel::Report& report, const KnownValues& problem)
{
    const std::ptrdiff_t n = problem.n, at_start = problem.known(0), at_end = problem.known(1);
    // A full count at one end is reported first, even if the sum is wrong too.
    if (at_start == n) report.error<XE_LF_B_VAL>(at_start, n);
    else if (at_end == n) report.error<XE_RT_B_VAL>(at_end, n);
    else if (at_start + at_end != n) report.error<XE_LFRT_B_VAL>(at_start, at_end, n);
    else return true;
    return false;
}

}  // namespace

void d02gac(Integer neq, Xel_ODE_System fcn, double a, double b, const double u[], const Integer v[], Integer mnp,
            Integer* np, double x[], double y[], double tol, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("d02gac", fail);
    const xel::ode::BoundaryRange range{.neq = neq, .a = a, .b = b, .mnp = mnp, .np = *np, .x = x, .y = y, .tol = tol};
    if (!range.is_valid(report)) return;
    KnownValues problem(neq, fcn, u, v, comm);
    if (!as_many_as_equations(report, problem) || !range.has_valid_mesh(report)) return;

    range.fill_mesh();
    // Draws a straight line between the end values, so the mesh must be filled before. With a = 0,
    // b = 2, end values 1 and 5 and x = 0.5, it gives (0.5 * 5 + 1.5 * 1) / 2 = 2.
    for (std::ptrdiff_t i = 0; i < neq; ++i)
        for (std::ptrdiff_t k = 0; k < *np; ++k)
            y[i * mnp + k] = ((x[k] - a) * u[2 * i + 1] + (b - x[k]) * u[2 * i]) / (b - a);
    solve_and_report(report, problem, range);
}
