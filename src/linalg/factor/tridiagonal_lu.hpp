// The factorisation P (T - lambda I) = L U of a tridiagonal matrix, and solutions with it that work for singular
// matrices too.
#pragma once

#include "xel/types.h"

namespace xel {

// Before the factorisation: the diagonal of T, and what is above and beneath it in the places from 1 on. After it: the
// diagonals of U, of which the second one above begins in place 2, and the multipliers from place 1 on.
struct TridiagonalLu {
    Integer n;
    double *diagonal, *above, *multiplier, *second_above;
    // Whether the rows k and k + 1 changed places. The last element is the first step, from 1 on, whose pivot was
    // negligible, or 0.
    Integer* exchanged;

    void factorise(double lambda, double tolerance) const;

    enum System { whole, transposed, only_upper };
    // Solves the system for y. A pivot whose quotient is out of range grows by the perturbation; if that is 0, such a
    // pivot ends the solution. Returns its row, from 1 on, or 0.
    Integer solve(System system, double perturbation, double y[]) const;
    // A perturbation that suits the size of U.
    double suitable_perturbation() const;
};

}  // namespace xel
