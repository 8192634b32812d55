// c06ebw: all passes of the Hermitian transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

void c06ebw(double x[], Integer n, const Integer pass_factors[]) { xel::fourier::hermitian_passes(n, x, pass_factors); }
