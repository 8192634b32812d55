// g01maz_f: the density of the standard normal distribution.
#include "stats/basic/normal.hpp"
#include "xel/internal/g01.h"

double g01maz_f(double x) { return xel::stats::normal_density(x); }
