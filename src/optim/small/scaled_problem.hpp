// A caller's smooth problem as its solver works on it: on arrays of the solver's own, in units near 1. What the
// caller's functions see, and what is handed back, keeps its units.
//
//     ScaledProblem problem({objfun, n, comm}, {x, objf, g}, {bound, bl, bu});
//     if (!problem) return report.out_of_memory();
//     problem.fit(false);                                              units for x
//     problem.value_and_gradient(problem.x, problem.f, problem.g);     the function in these units
//     problem.fit(true);                                               the function tells of the rest
//     problem.hand_back();                                             x, f and g, to the caller's arrays
//
// Where all sizes are ordinary, units are 1, and all is as if there were none. That of the function is never above 1. A
// variable that lies far from the origin is counted from where it is.
#pragma once

#include "optim/options/members.hpp"
#include "optim/small/free_hessian.hpp"
#include "optim/smooth/units.hpp"

namespace xel::optim {

struct CallersObjective {
    Xel_Objective function;
    Integer n;
    Xel_Comm* comm;
};
struct CallersPoint {
    double *x, *f, *g;
};
struct CallersBounds {
    Xel_BoundKind kind = 0;  // 0: the solver knows no bounds
    double *lower = nullptr, *upper = nullptr;

    explicit operator bool() const { return kind != 0; }
};

class ScaledProblem {
public:
    ScaledProblem(const CallersObjective& objective, const CallersPoint& callers, const CallersBounds& bounds = {});
    explicit operator bool() const { return units_ && memory_; }

    const Integer n;
    Xel_Comm* const comm;
    const CallersPoint callers;

    // Where the solver is: arrays of its own, which change with the units.
    double *x = nullptr, *g = nullptr;
    double *lower = nullptr, *upper = nullptr;
    double f = 0.0;
    bool bends_upwards = false;  // F, along each variable, as differences around x have shown

    // ---- The caller's functions; false: they ask for an end ----

    bool value(const double at[], double& there, double scratch[]) { return call(0, at, there, scratch); }
    bool value_and_gradient(const double at[], double& there, double slopes[]) { return call(2, at, there, slopes); }
    // many_values: slopes holds steps, and returns the values at their ends.
    static constexpr Integer many_values = 3;
    bool call(Integer flag, const double at[], double& there, double slopes[]);
    // slopes: at the same point.
    bool second_derivatives(Xel_SecondDerivatives hessian, const double at[], const double slopes[], double beneath[],
                            double diagonal[]);

    // ---- Units ----

    bool keeps_units = false;  // the caller has chosen good ones
    bool is_reached = false;   // a solver has led to x: no number is next to zero, though F may hardly change there
    // Whether x_j is counted from where it is.
    bool has_origin(std::ptrdiff_t j) const { return units_.origins()[j] != 0.0; }
    // Chooses them by x, and by f and g if these are known. Returns whether any has changed.
    bool fit(bool has_values);
    // f := the value at x. Where it would count as 0, all of the function may be so small: then it tells the unit.
    void take_value(double value);
    // Whether the units may be the reason why a search failed or a step was as long as steps may be, as x has outgrown
    // them. That is so three times at most, and once where a search leaves all x at 0: then the slopes there have
    // misled, and fit() takes variables at 0 for no larger than 1 from now on.
    bool has_outgrown_units();

    // ---- From the caller's units and back ----

    void hand_back();
    double own_interval(std::ptrdiff_t j, double interval) const { return interval / units_[j]; }
    // What the caller expects F to be at the solution, or unset_number.
    double own_estimate(double estimate) const
    {
        return estimate == unset_number ? estimate : estimate / units_.function;
    }
    // Those of all variables.
    void return_estimates(double intervals[], double curvatures[]) const;
    // The factors over the free variables. work has room for n elements.
    enum class Way { from_caller, to_caller };
    void convert(FreeHessian& hessian, const FreeSet& set, Way way, double work[]) const;

    // ---- Steps ----

    // Whether the bounds let variable j go so far both ways.
    bool has_room(std::ptrdiff_t j, double distance) const
    {
        return !bounds_ || (x[j] - distance >= lower[j] && x[j] + distance <= upper[j]);
    }
    // A limit that the caller has set counts in the caller's units.
    double longest_step = largest_double;
    bool longest_is_callers = false;
    double most_steps(const double p[], double length) const;
    double callers_length(const double p[]) const;

private:
    void take();  // from the caller's arrays

    const Xel_Objective objective_;
    const CallersBounds bounds_;
    Units units_;
    int changes_ = 0;              // after the start
    double most_at_0_ = INFINITY;  // the largest size that slopes may tell of a variable at 0
    const WorkArrays memory_;
};

}  // namespace xel::optim
