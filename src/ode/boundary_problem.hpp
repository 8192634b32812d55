// A two-point boundary-value problem y' = f(x, y), g(y(a), y(b)) = 0, as its solver sees it.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::ode {

// Each kind of problem answers for itself; what it returns false for is approximated by differences. A problem may
// depend on a parameter that leads from an easy one (0) to the one to be solved (1).
class BoundaryProblem {
public:
    explicit BoundaryProblem(Integer order) : n(order) {}
    BoundaryProblem(const BoundaryProblem&) = delete;
    BoundaryProblem& operator=(const BoundaryProblem&) = delete;

    virtual void slopes(double x, const double y[], double f[]) = 0;
    virtual void conditions(const double ya[], const double yb[], double g[]) = 0;

    // The derivatives of the slopes by y, row-major; those of the conditions by y(a) and y(b).
    virtual bool slope_jacobian(double, const double[], double[]) { return false; }
    virtual bool condition_jacobians(const double[], const double[], double[], double[]) { return false; }
    // The derivatives of the slopes, and of the conditions, by the parameter.
    virtual bool slope_change(double, const double[], double[]) { return false; }
    virtual bool condition_change(const double[], const double[], double[]) { return false; }

    const std::ptrdiff_t n;
    double parameter = 1.0;
    bool is_linear = false;
    // Conditions on y(a) alone come first, then mixed ones, then those on y(b) alone.
    Integer left_conditions = 0, mixed_conditions = 0;

protected:
    ~BoundaryProblem() = default;
};

}  // namespace xel::ode
