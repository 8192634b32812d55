// Estimates by differences for the derivatives that the caller doesn't supply.
#pragma once

#include <algorithm>

#include "optim/dense_nlp/function_group.hpp"

namespace xel::optim {

// The point where derivatives are wanted, and the bounds around it.
struct Surroundings {
    Integer n;
    double* x;                                  // whose variables are displaced one by one
    const double *bl = nullptr, *bu = nullptr;  // NULL: there are none
    double inf_bound = 0.0;

    bool has_lower(std::ptrdiff_t j) const { return bl != nullptr && bl[j] > -inf_bound; }
    bool has_upper(std::ptrdiff_t j) const { return bu != nullptr && bu[j] < inf_bound; }
    // How far the nearer bound is.
    double room(std::ptrdiff_t j) const
    {
        return std::min(has_lower(j) ? x[j] - bl[j] : inf_bound, has_upper(j) ? bu[j] - x[j] : inf_bound);
    }
    // The side on which the bounds leave more room: 1 or -1.
    double side(std::ptrdiff_t j) const
    {
        if (bl == nullptr) return 1.0;
        const double below = has_lower(j) ? bl[j] - x[j] : -inf_bound, above = has_upper(j) ? bu[j] - x[j] : inf_bound;
        return below + above < 0.0 ? -1.0 : 1.0;
    }
};

struct Differences {
    // The interval of each variable, relative to 1 + |x_j|.
    double *forward = nullptr, *central = nullptr;
    bool are_given = false;   // by the caller; else they are found when the solver starts
    double f_prec = 0.0;      // the relative error of the functions
    bool is_central = false;  // central differences cost twice as much, and are more accurate
    double largest = 0.0;     // displacement of the last estimates

    double interval(std::ptrdiff_t j) const;

    // row := the derivatives of function i of the group at x, without estimates that are nothing but errors beside the
    // others, or all of them errors. A constraint would ask for steps of any length where it has no slope, or nearly
    // the same one as another.
    void copy_clear(const FunctionGroup& group, std::ptrdiff_t i, const double x[], double row[]) const;
};

// Completes the derivatives of all groups at the point, where their values are known. False when the caller wants to
// stop.
bool estimate_unset(FunctionGroup* const groups[2], const Surroundings& at, Differences& differences);

}  // namespace xel::optim
