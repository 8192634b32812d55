// The transportation problem: quantities from sources to destinations at the least cost, by the simplex method (G. B.
// Dantzig, Application of the simplex method to a transportation problem, 1951). A basis is a tree of routes that tells
// every quantity.
//
//     make_basis  goes along cheap routes, each of which exhausts a source or a destination, and
//     improve     lets a route enter that costs less than those in use, in place of one whose quantity becomes zero.
//
// The verdicts, in the order in which they are tried:
//
//     has_no_minimum         a number is none, or a route earns without limit: the cost is none either
//     needs_forbidden_route  a quantity still goes along a route of infinite cost: such quantities come down first
//     saves                  a route does by more than rounding errors; without any the basis is optimal
#pragma once

#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::optim {

// By what part of their size the amounts on both sides may differ and still be the same: each may be a sum of hundreds
// of rounded terms.
inline constexpr double error_of_amounts = 1000.0 * precision;

// A source is a row, a destination a column; the sums of both amounts are equal.
struct TransportationProblem {
    std::ptrdiff_t rows, columns;
    MatrixView<const double> cost;
    const double *available, *required;

    std::ptrdiff_t cells() const { return rows + columns - 1; }  // of a basis
};

// A route in use, with the quantity on it, which may be zero.
struct TransportationCell {
    std::ptrdiff_t row, column;
    double flow;
};

struct TransportationOutcome {
    std::ptrdiff_t iterations;  // the first one makes a basis, the last one finds it to be optimal
    double cost = 0.0;
    bool out_of_memory = false;
};

// basis, of so many cells: the routes of the solution, or of the last iteration when there are more than the limit.
TransportationOutcome solve(const TransportationProblem& problem, std::ptrdiff_t limit, TransportationCell basis[]);

}  // namespace xel::optim
