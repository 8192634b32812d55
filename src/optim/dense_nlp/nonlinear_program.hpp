// A nonlinear program under way: the problem, and what is known at the point reached.
#pragma once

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
    double f = 0.0;  // the objective,
    double* g;       // and its gradient

    Integer n() const { return linear.n; }
    Integer nclin() const { return linear.nclin; }
    Integer ncnlin() const { return constraints.rows; }
    std::ptrdiff_t count() const { return std::ptrdiff_t{linear.count()} + ncnlin(); }
    double value(std::ptrdiff_t j) const
    {
        return j < linear.count() ? linear.value(j, x, ax) : constraints.values[j - linear.count()];
    }

    // What follows from the functions' values and derivatives.
    void combine()
    {
        f = objective.value(objective.values);
        objective.gradient(objective.values, objective.jacobian, g);
    }
};

}  // namespace xel::optim
