// Powell's step for a linear model that is trusted only near its origin.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel {

// An upper triangular R of order n, packed by rows.
struct PackedTriangle {
    Integer n;
    double* first;

    double& operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return first[i * n - i * (i - 1) / 2 + (j - i)]; }
    void multiply(double x[]) const;             // x := R x
    void multiply_transposed(double x[]) const;  // x := R' x
    void solve(double x[]) const;                // x := the solution z of R z = x
};

// The minimiser of |R p - qtf| where its scaled length is at most radius, otherwise the point of that length on the
// path that leads there by way of the steepest descent.
void dogleg(const PackedTriangle& r, const double scale[], const double qtf[], double radius, double p[],
            double gradient[], double scratch[]);

}  // namespace xel
