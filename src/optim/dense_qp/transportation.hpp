// The transportation problem: quantities from sources to destinations at the least cost.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::optim {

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
