// A nonlinear program under way: the problem, and what is known at the point reached.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "optim/dense_nlp/objective.hpp"
#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

// What reports show of a program whose variables have units of their own: the caller's constraints, and where x and A x
// stand in the caller's units.
struct CallersView {
    const Units& units;
    const LinearConstraints& linear;
    double *x, *ax;
};

// minimise F(x) subject to bl <= (x, A x, c(x)) <= bu
struct SmoothProgram {
    // The bounds and the linear constraints, whose arrays of bounds and tolerances go on with those of c.
    LinearConstraints linear;
    Objective& objective;
    NonlinearConstraints& constraints;
    Xel_Comm* comm;

    double *x, *ax;
    double xnorm = 0.0;
    double f = 0.0;     // the objective,
    double* g;          // and its gradient
    double unit = 1.0;  // of F: what its errors and gradients are measured by where F vanishes

    const CallersView* callers = nullptr;  // NULL: the variables have the caller's units

    Integer n() const { return linear.n; }
    Integer nclin() const { return linear.nclin; }
    Integer ncnlin() const { return constraints.rows; }
    std::ptrdiff_t count() const { return std::ptrdiff_t{linear.count()} + ncnlin(); }
    double value(std::ptrdiff_t j) const
    {
        return j < linear.count() ? linear.value(j, x, ax) : constraints.values[j - linear.count()];
    }

    // How far the next bound is; 0 where none is violated.
    double violation(std::ptrdiff_t j) const { return violation(j, value(j)); }
    double violation(std::ptrdiff_t j, double value) const
    {
        const double to_lower = linear.bl[j] - value, to_upper = linear.bu[j] - value;
        return linear.has_lower(j) && to_lower > 0.0 ? to_lower
             : linear.has_upper(j) && to_upper < 0.0 ? to_upper
                                                     : 0.0;
    }

    // ---- As the caller sees it ----

    double unit_of(std::ptrdiff_t j) const { return callers == nullptr || j >= n() ? 1.0 : callers->units[j]; }
    // The length of a gradient, as far as these variables go.
    double callers_length(const double slopes[], const Integer variables[], Integer count) const
    {
        ScaledSum squares;
        for (Integer k = 0; k < count; ++k) squares.add(slopes[variables[k] - 1] / unit_of(variables[k] - 1));
        return squares.norm();
    }
    // rlam: the multipliers of the working set.
    void return_multipliers(const WorkingSet& set, double rlam[]) const
    {
        for (std::ptrdiff_t k = set.nactiv; k < set.n - set.nz(); ++k) rlam[k] /= unit_of(set.member(k));
    }
    double* callers_x() const
    {
        if (callers == nullptr) return x;
        callers->units.return_variables(x, callers->x);
        return callers->x;
    }
    // For the caller's x.
    double* callers_ax() const
    {
        if (callers == nullptr) return ax;
        callers->linear.multiply(callers->x, callers->ax);
        return callers->ax;
    }
    const LinearConstraints& callers_linear() const { return callers == nullptr ? linear : callers->linear; }

    // ---- Sizes ----

    // What the last digits of the caller's x change in a function with these slopes, to first order.
    double last_digits(const double slopes[]) const
    {
        double terms = sum_of_terms(n(), slopes, x);
        for (std::ptrdiff_t j = 0; j < n() && callers != nullptr; ++j)
            terms += std::fabs(slopes[j] * callers->units.origins()[j] / callers->units[j]);
        return precision * terms;
    }
    // The same in a constraint: it can't be met more closely.
    double last_digits(std::ptrdiff_t j) const
    {
        constexpr double few = 8.0;
        if (j < n()) return few * precision * std::fabs(x[j]);
        const double* const row =
            j < linear.count() ? &linear.a(j - n(), 0) : &constraints.jacobian(j - linear.count(), 0);
        return few * last_digits(row);
    }

    double size(std::ptrdiff_t j) const { return size_from_one(x[j]); }  // of a variable
    double size_of_f() const { return unit + std::fabs(f); }
    // The largest part of its size by which a variable moves.
    double largest_part(const double dx[]) const
    {
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < n(); ++j) largest = larger(largest, std::fabs(dx[j]) / size(j));
        return largest;
    }
    // The penalty with which a nonlinear constraint off by its size counts about as much as F.
    double usual_penalty(std::ptrdiff_t i) const
    {
        const double terms = sum_of_terms(n(), &constraints.jacobian(i, 0), x);
        const double size = std::max({1.0, terms, std::fabs(constraints.values[i])});
        return size_from_one(f) / (size * size);
    }
    // Chooses the unit from F at the start, and from how much it changes, to first order, when a variable vanishes. One
    // that is 0 only counts where its size is known to be 1: in the caller's units that may be far beyond it.
    void choose_unit()
    {
        const double size_at_zero = callers == nullptr ? 0.0 : 1.0;
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < n(); ++j)
            largest = larger(largest, std::fabs(g[j] * (x[j] == 0.0 ? size_at_zero : x[j])));
        unit = unit_of_function(f, largest);
    }

    // What follows from the functions' values and derivatives, estimates among them.
    void combine()
    {
        objective.clear_fixed(objective.jacobian);
        constraints.clear_fixed(constraints.jacobian);
        f = objective.value(objective.values);
        objective.gradient(objective.values, objective.jacobian, g);
    }
    // Finds F elsewhere, and c. Some callers compute all of F in confun. False when the caller wants to stop.
    bool find_value(const double at[], double& value)
    {
        constraints.need_all();
        if (!constraints.evaluate(at, constraints.nearby) || !objective.evaluate(at, objective.nearby)) return false;
        value = objective.value(objective.nearby);
        return true;
    }
};

// The full step dx of a subproblem, and what belongs to it.
struct Step {
    double* dx = nullptr;
    double* change = nullptr;  // of the general constraints, linear and then nonlinear ones
    double* lambda = nullptr;  // the multipliers of all constraints
    // R dx and R'R dx, where R is the factor of the model's Hessian, in the frame of the working set.
    double *rdx = nullptr, *hdx = nullptr;
    double length = 0.0, slope = 0.0, curvature = 0.0;  // slope: of the objective; curvature: dx'R'R dx
    // The model learns from a step along which the Lagrangian curves by this part of that, at least: less would leave
    // next to nothing of its own curvature.
    static constexpr double least_part = 0.1;
    bool feasible = true;               // the linearised constraints can be met
    Integer linear = 0, nonlinear = 0;  // constraints in the working set
    Integer iterations = 0;
};

}  // namespace xel::optim
