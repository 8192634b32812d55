// What stands for the levels of a factor in a regression.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// Column k - 1 of p receives the values of the polynomial of degree k, for k = 1 to levels - 1, at the points v. They
// are orthonormal, and orthogonal to a constant, where level t counts count[t] times. Returns the first degree whose
// polynomial vanishes because points are too close together, or 0.
Integer find_orthonormal_polynomials(Integer levels, const double v[], const double count[],
                                     const MatrixView<double>& p);

// How many observations there are below a level for each one at it, for one level after the other.
struct HelmertWeights {
    double below = 0.0;

    double next(double count)
    {
        const double weight = below / count;
        below += count;
        return weight;
    }
};

// Dummy variable c of an observation at level t, both from 0; not for Xel_Poly. weight is for Xel_Helmert only.
inline double dummy_variable(Xel_DummyType type, Integer t, Integer c, double weight)
{
    if (type == Xel_Helmert) return c >= t ? -1.0 : c == t - 1 ? weight : 0.0;
    return c == (type == Xel_FirstLevel ? t - 1 : t) ? 1.0 : 0.0;
}

// The row of dummy variables that an observation at each level has, and how many observations that are. In bad the
// observation without a level, or the degree of the polynomial.
enum class DummyOutcome { complete, values_repeated, no_level, level_absent, polynomial_vanishes };
DummyOutcome find_level_rows(Xel_DummyType type, Integer n, Integer levels, const Integer factor[], const double v[],
                             double counts[], const MatrixView<double>& row, Integer& bad);

}  // namespace xel::stats
