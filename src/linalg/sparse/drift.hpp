// Recurrences that start from a far larger iterate or residual than they end with leave a residual that the iterate
// doesn't have. This remembers what it takes to suspect them.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"

namespace xel::sparse {

struct Drift {
    // An iterate is suspected when it has lost half of the digits, sqrt(precision). A residual is meant to shrink: it
    // may by this much more.
    static constexpr double further = 100.0;

    bool has_guess;  // without a first guess, both grew from nothing
    double largest_x, largest_residual, largest_bound;

    // Starts from the first residual, and from every later one that was computed afresh.
    void start(double xnorm, double residual, double bound)
    {
        largest_x = xnorm;
        largest_residual = residual;
        largest_bound = bound;
    }
    void see(double xnorm, double bound)
    {
        largest_x = std::max(largest_x, xnorm);
        largest_bound = std::max(largest_bound, bound);
    }
    bool has_shrunk(double residual) const
    {
        return has_guess && largest_residual * std::sqrt(precision) / further >= residual;
    }
    bool is_suspected(double xnorm, double residual) const
    {
        return has_guess && residual <= largest_bound &&
               (largest_x * std::sqrt(precision) >= xnorm || has_shrunk(residual));
    }
};

}  // namespace xel::sparse
