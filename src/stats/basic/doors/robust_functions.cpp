// g07dbx, g07dby, g07dbz: the functions that bound the influence of an observation.
#include "stats/basic/robust_functions.hpp"

#include "xel/internal/g07.h"

double g07dbx(double t, Integer selector, double c, double h1, double h2, double h3)
{
    const Integer size = selector < 0 ? -std::max(selector, -xel::stats::Psi::tukey - 1) : selector;  // of any number
    return xel::stats::Psi{size, c, h1, h2, h3}(t);
}

double g07dby(double t, Integer selector, double d)
{
    using xel::stats::Psi;
    return xel::stats::chi(selector >= Psi::huber && selector <= Psi::tukey ? selector : Psi::least_squares, t, d);
}

void g07dbz(double d, double* beta) { *beta = xel::stats::mean_of_chi(d); }
