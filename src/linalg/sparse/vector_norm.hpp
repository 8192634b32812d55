// The norms in which solvers test for convergence. A NaN in the vector comes out.
#pragma once

#include "xel/types.h"

namespace xel::sparse {

double largest_magnitude(Integer n, const double x[]);
// The Euclidean norm, also where the squares are out of range.
double two_norm(Integer n, const double x[]);

// A norm by the number that callers of f11baf and f11gac get for it: 0 the sum of the magnitudes, 1 the largest one, 2
// the 2-norm; 3 to 5 the same of the products with the weights.
struct VectorNorm {
    static constexpr Integer sum = 0, largest = 1, two = 2, weighted = 3;

    Integer number;
    const double* weights;

    double operator()(Integer n, const double x[]) const;
};

}  // namespace xel::sparse
