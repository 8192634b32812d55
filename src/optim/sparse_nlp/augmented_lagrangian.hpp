// What says whether a step is a good one when there are nonlinear rows: the objective with
//
//     - y'e + sum of rho_i e_i^2 / 2,    e = c(x) - s,
//
// for estimates y of the multipliers and slacks s (P. E. Gill, W. Murray, M. A. Saunders and M. H. Wright, Some
// theoretical properties of an augmented Lagrangian merit function, 1986).
#pragma once

#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::optim::sparse {

class AugmentedLagrangian {
public:
    explicit AugmentedLagrangian(Integer rows);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    double* y;             // the estimates
    double* e;             // the violations
    double penalty = 0.0;  // the norm of all rho

    double first_penalty = 0.0;  // for each row
    void reset_penalties();

    // Slacks within lower and upper for which the function is least, given the rows' values. A penalty is for a row
    // that isn't where its slack is; a slack itself may be beyond a bound only in elastic mode, at this price for each
    // unit. 0: none is.
    void choose_slacks(const double value[], const double lower[], const double upper[], double price, double slack[]);

    // Chooses penalties, larger or smaller than before, for which the merit function falls along a step that meets the
    // linearised rows and changes y by dy. change: of the violations along it. slope and curvature: of the objective.
    // Returns what the rows add to the slope.
    double adapt_penalties(const double dy[], const double change[], double slope, double curvature);
    // What row i adds to the merit function at a part alfa of the step, where it violates by so much.
    double cost(Integer i, double alfa, const double dy[], double violation) const
    {
        return violation * (0.5 * rho_[i] * violation - (y[i] + alfa * dy[i]));
    }
    // The merit function's value and slope at a part alfa of the step, with the violations there and how they change.
    double value(double alfa, const double dy[], const double violation[]) const;
    double slope(double alfa, const double dy[], const double violation[], const double change[]) const;

private:
    const Integer rows_;
    double* rho_;
    // Penalties fall slowly, and the more so the more often they went up and down, to sizes that suit the rows.
    double damping_ = 1.0;
    bool rising_ = true;
    double largest_row_ = 1.0;  // of all values so far, at least 1
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
