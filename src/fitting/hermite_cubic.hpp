// The piecewise cubic Hermite interpolant: slopes that keep the data's monotonicity, values, integrals.
#pragma once

#include <cstddef>

namespace xel::fitting {

struct HermiteCurve {
    std::ptrdiff_t n;
    const double *x, *f, *d;  // the points, the values and the slopes

    // The cubic on [x[i], x[i+1]] that p belongs to, where the first and the last one reach beyond the ends.
    std::ptrdiff_t piece_at(double p, std::ptrdiff_t hint) const;
    bool covers(double p) const { return x[0] <= p && p <= x[n - 1]; }

    // Stores the values pf at the points px, and the slopes pd unless that is NULL. Returns how many points lie beyond
    // the ends.
    std::ptrdiff_t evaluate(std::ptrdiff_t m, const double* px, double* pf, double* pd) const;
    double integral(double a, double b) const;
};

void choose_monotone_slopes(std::ptrdiff_t n, const double* x, const double* f, double* d);

}  // namespace xel::fitting
