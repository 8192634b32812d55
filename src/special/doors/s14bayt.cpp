// s14bay: the correction series of the uniform expansion of the incomplete gamma ratios.
#include "special/incomplete_gamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

double s14bay(double eta, double a, double tol) { return uniform_series(eta, a, tol); }
