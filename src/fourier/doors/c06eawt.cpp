// c06eaw: all passes of the real transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

void c06eaw(double x[], Integer n, const Integer pass_factors[]) { xel::fourier::real_passes(n, x, pass_factors); }
