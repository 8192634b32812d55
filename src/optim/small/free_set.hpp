// Which variables of a problem with simple bounds are free, and which are held at a bound.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "optim/smooth/sizes.hpp"
#include "xel/e04.h"

namespace xel::optim {

// -1e10 as a lower bound and 1e10 as an upper one stand for none.
inline constexpr double no_bound = 1e10;

// Sets the bounds that the kind implies, as far as there are arrays for them.
void complete_bounds(Xel_BoundKind kind, std::ptrdiff_t n, double lower[], double upper[]);

struct FreeSet {
    // The state of a free variable is its place among them, from 1 on: vectors over the free variables have that order.
    // Those of the others:
    static constexpr Integer at_upper = -1, at_lower = -2, constant = -3;
    // Added while it is being decided whether a variable leaves its bound.
    static constexpr Integer mark = -3;

    const std::ptrdiff_t n;
    Integer* const state;
    const double *const lower, *const upper;
    Integer count = 0;                        // of free variables,
    Integer constants = 0;                    // and of those whose bounds are equal
    double tolerance = std::sqrt(precision);  // how near to a bound, relatively, a variable is at it

    bool is_free(std::ptrdiff_t i) const { return state[i] > 0; }
    bool is_held(std::ptrdiff_t i) const { return state[i] == at_upper || state[i] == at_lower; }
    bool is_marked(std::ptrdiff_t i) const { return state[i] < constant; }
    bool some_are_held() const { return n - count > constants; }

    bool all_held_are_on_bounds(const double x[]) const;  // and not just near to them

    // How near to one of its bounds variable i is at it; an infinite bound is never reached. Bounds close together
    // leave less room for errors.
    double reach(std::ptrdiff_t i, double bound) const
    {
        if (!std::isfinite(bound)) return -1.0;
        return tolerance * std::min(size_from_one(bound), upper[i] - lower[i]);
    }

    // Bounds that differ by rounding errors fix a variable.
    bool is_fixed(std::ptrdiff_t i) const
    {
        const double room = upper[i] - lower[i];
        return std::isfinite(room) && room <= rounding * (std::fabs(lower[i]) + std::fabs(upper[i]));
    }

    // ---- States that suit a point ----

    // Moves x onto its bounds and sets all states.
    void place(double x[]);

    // Whether those that a caller brings along will do. places has n elements of scratch.
    enum class Fit { good, frees_constants, bad, outside };
    Fit check(const double x[], double places[]);
    // Moves what they hold onto its bounds, which is near them.
    void bring_onto_bounds(double x[]) const;

    // Counts the free variables and gives them their places in the order of the variables.
    void number();

    // ---- Vectors over the free variables ----

    void gather(const double v[], double free[]) const;
    void scatter(double factor, const double free[], double v[]) const;  // 0 for the others
    double length(const double v[]) const;                               // of the part that belongs to them
    // The sum of (g_i x_i)^2 over them, where an x_i of 0 has no size and counts as 1.
    double squared_products(const double g[], const double x[]) const;

    // ---- Steps along p ----

    // Whether free variable i is at the bound that it is heading for.
    bool is_blocked(std::ptrdiff_t i, const double x[], const double p[]) const;
    double steps_to_bound(std::ptrdiff_t i, const double x[], const double p[]) const;
    // The longest step within the bounds, longest at most. Elements of p below negligible don't count.
    double room(const double x[], const double p[], double longest, double negligible) const;

    // Holds a blocked variable at its bound.
    struct Held {
        Integer place = 0;   // that it had; those behind it have moved up
        bool moved = false;  // x, however little
    };
    Held hold(std::ptrdiff_t i, double x[], const double p[]);
    // Holds all variables that are blocked, or would be with a shorter step than that. Returns whether x has moved.
    bool hold_blocked(double x[], const double p[], double step = 0.0);

    // ---- Leaving a bound ----

    // How much the function rises when held variable i moves inwards.
    double multiplier(std::ptrdiff_t i, const double g[]) const { return state[i] == at_lower ? g[i] : -g[i]; }
    // Whether that is so far below zero that the variable should be free, whatever else could be done first. error is
    // that of a multiplier.
    bool is_decisive(double multiplier, const double g[], double error) const;

    // Finds a variable that should be free, or marks those that are held for no clear reason.
    struct Doubtful {
        std::ptrdiff_t decisive = -1;  // the variable
        bool marked = false;           // some are
    };
    Doubtful find_doubtful(const double g[], double error);
    void clear_marks();
    void release(std::ptrdiff_t i) { state[i] = ++count; }
};

}  // namespace xel::optim
