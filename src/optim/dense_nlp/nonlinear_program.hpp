// A nonlinear program under way: the problem, and what is known at the point reached.
#pragma once

#include "frame/finite.hpp"
#include "optim/dense_nlp/objective.hpp"
#include "optim/dense_qp/linear_constraints.hpp"

namespace xel::optim {

// minimise F(x) subject to bl <= (x, A x, c(x)) <= bu
struct NonlinearProgram {
    // Its bounds and tolerances go on with those of c.
    LinearConstraints linear;
    Objective& objective;
    NonlinearConstraints& constraints;
    Xel_Comm* comm;

    double *x, *ax;
    double xnorm = 0.0;
    double f = 0.0;     // the objective,
    double* g;          // and its gradient
    double unit = 1.0;  // of F: what its errors and gradients are measured by where F vanishes

    Integer n() const { return linear.n; }
    Integer nclin() const { return linear.nclin; }
    Integer ncnlin() const { return constraints.rows; }
    std::ptrdiff_t count() const { return std::ptrdiff_t{linear.count()} + ncnlin(); }
    double value(std::ptrdiff_t j) const
    {
        return j < linear.count() ? linear.value(j, x, ax) : constraints.values[j - linear.count()];
    }

    // ---- Sizes ----

    double size(std::ptrdiff_t j) const { return 1.0 + std::fabs(x[j]); }  // of a variable
    double size_of_f() const { return unit + std::fabs(f); }
    // By how much F changes, to first order, when one variable moves by its size: the largest of these changes.
    double largest_effect(const double slopes[]) const
    {
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < n(); ++j) largest = larger(largest, std::fabs(slopes[j]) * size(j));
        return largest;
    }
    // The largest part of its size by which a variable moves.
    double largest_part(const double dx[]) const
    {
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < n(); ++j) largest = larger(largest, std::fabs(dx[j]) / size(j));
        return largest;
    }
    // From F and its gradient at the start. Where F is next to nothing there, only by chance, they don't tell.
    void choose_unit()
    {
        constexpr double next_to_nothing = 1e-3;
        const double effect = largest_effect(g), value = std::fabs(f);
        unit = value <= next_to_nothing * effect ? 1.0 : std::min(1.0, value + effect);
    }

    // What follows from the functions' values and derivatives.
    void combine()
    {
        f = objective.value(objective.values);
        objective.gradient(objective.values, objective.jacobian, g);
    }
};

}  // namespace xel::optim
