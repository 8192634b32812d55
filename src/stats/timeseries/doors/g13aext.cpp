// g13aex: whether a factor of a model is stable.
#include "stats/timeseries/seasonal_filter.hpp"
#include "xel/internal/g13.h"

void g13aex(double c[], Integer k, double tol, double* det, Integer* status)
{
    *det = 1.0;
    *status = static_cast<Integer>(xel::stats::find_stability(k, tol, c, det));
}
