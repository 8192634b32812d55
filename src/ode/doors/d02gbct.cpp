// d02gbc: solves a linear boundary-value problem.
#include <algorithm>

#include "frame/workspace.hpp"
#include "ode/boundary_call.hpp"
#include "ode/linear_conditions.hpp"
#include "xel/d02.h"

namespace {

// Puts y' = F(x) y + g(x) with the conditions C y(a) + D y(b) = gam into the form of a general
// problem. The matrix given to the constructor is overwritten by each call of slopes(), so nothing
// may be kept there between calls.
class LinearProblem : public xel::ode::BoundaryProblem {
public:
    // matrix: room for the n x n elements of F(x).
    LinearProblem(Xel_BVP_Coefficients fcnf, Xel_BVP_Coefficients fcng, const xel::ode::LinearConditions& conditions,
                  double matrix[], Xel_Comm* comm)
        : BoundaryProblem(conditions.n), fcnf_(fcnf), fcng_(fcng), conditions_(conditions), matrix_(matrix), comm_(comm)
    {
        is_linear = true;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const auto kind = conditions.kind(i);
            // The rows are counted before d02gbc sorts them; a change of order leaves the counts
            // as they are.
            left_conditions += kind == conditions.left;
            mixed_conditions += kind == conditions.mixed;
        }
    }
    void slopes(double x, const double y[], double f[]) override
    {
        // F(x) goes to matrix_ first, f then receives g(x), and the product is added last. With n
        // = 1, F = 2, g = 1 and y = 3, the slope is 1 + 2 * 3 = 7.
        slope_jacobian(x, y, matrix_);
        // The zeros stand for g(x) when fcng is null, and for the elements that fcng leaves alone.
        std::fill_n(f, n, 0.0);
        if (fcng_ != nullptr) fcng_(conditions_.n, x, f, comm_);
        for (std::ptrdiff_t i = 0; i < n; ++i) f[i] += product(matrix_, i, y);
    }
    bool slope_jacobian(double x, const double[], double jacobian[]) override
    {
        // The caller's function may set just the nonzero elements, and a null fcnf means F(x) = 0.
        std::fill_n(jacobian, n * n, 0.0);
        if (fcnf_ != nullptr) fcnf_(conditions_.n, x, jacobian, comm_);
        return true;
    }
    void conditions(const double ya[], const double yb[], double g[]) override
    {
        for (std::ptrdiff_t i = 0; i < n; ++i)
            g[i] = product(conditions_.c, i, ya) + product(conditions_.d, i, yb) - conditions_.gam[i];
    }
    bool condition_jacobians(const double[], const double[], double by_start[], double by_end[]) override
    {
        // The conditions are linear, so their derivatives are C and D themselves, whatever the end
        // values.
        std::copy_n(conditions_.c, n * n, by_start);
        std::copy_n(conditions_.d, n * n, by_end);
        return true;
    }

private:
    double product(const double matrix[], std::ptrdiff_t i, const double y[]) const
    {
        // Matrices are stored by rows: element (i, j) is at i * n + j.
        double sum = 0.0;
        for (std::ptrdiff_t j = 0; j < n; ++j) sum += matrix[i * n + j] * y[j];
        return sum;
    }

    Xel_BVP_Coefficients fcnf_, fcng_;
    const xel::ode::LinearConditions conditions_;
    double* matrix_;
    Xel_Comm* comm_;
};

// Tests the conditions from the cheapest fault to the dearest, and reports the first one found.
// Row numbers in messages count from 1.
bool determine_solution(const xel::Report& report, const xel::ode::LinearConditions& conditions, double scratch[])
{
    const Integer n = conditions.n;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (conditions.kind(i) == conditions.none) return report.refuse<XE_BOUND_COND_ROW>(i + 1);
    const std::ptrdiff_t columns = conditions.columns_in_use();
    // The scratch is split into two n x n matrices and one vector of n. For n = 3 these begin at
    // 0, 9 and 18 and take 21 elements, which is the 3 * (2 * 3 + 1) that d02gbc asks for.
    const std::ptrdiff_t size = std::ptrdiff_t{n} * n;
    // With too few columns in use the search is skipped, and the 0 is not looked at.
    const Integer dependent = columns < n ? 0
                                          : xel::ode::first_dependent(n, conditions.c, conditions.d, scratch,
                                                                      scratch + size, scratch + 2 * size);
    if (columns < n) report.error<XE_BOUND_COND_COL>(columns);
    else if (dependent > 0) report.error<XE_BOUND_COND_LC>(dependent);
    else if (dependent < 0) report.error<XE_BOUND_COND_NLC>(-dependent);
    else return true;
    return false;
}

}  // namespace

void d02gbc(Integer neq, Xel_BVP_Coefficients fcnf, Xel_BVP_Coefficients fcng, double a, double b, double c[],
            double d[], double gam[], Integer mnp, Integer* np, double x[], double y[], double tol, Xel_Comm* comm,
            XelError* fail)
{
    const xel::Report report("d02gbc", fail);
    const xel::ode::BoundaryRange range{.neq = neq, .a = a, .b = b, .mnp = mnp, .np = *np, .x = x, .y = y, .tol = tol};
    if (!range.is_valid(report)) return;
    const xel::Workspace<double> scratch(neq, 2 * std::ptrdiff_t{neq} + 1);
    if (!scratch) return report.out_of_memory();

    const xel::ode::LinearConditions conditions{neq, c, d, gam};
    if (!determine_solution(report, conditions, scratch)) return;
    // The search for dependent rows is over, so its scratch can now hold F(x).
    LinearProblem problem(fcnf, fcng, conditions, scratch, comm);
    // Refuses conditions that are all of the left kind, as well as those with neither a left nor a
    // mixed row.
    if (problem.left_conditions == neq || problem.left_conditions + problem.mixed_conditions == 0)
        return report.error<XE_BOUND_COND_MAT>();
    conditions.sort();
    if (!range.has_valid_mesh(report)) return;

    range.fill_mesh();
    // The first approximation is zero. Rows of y lie mnp apart, but just the first *np elements of
    // each are set.
    for (std::ptrdiff_t i = 0; i < neq; ++i) std::fill_n(y + i * mnp, *np, 0.0);
    solve_and_report(report, problem, range);
}
