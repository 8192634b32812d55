// g05exz: completes a reference vector whose cumulative values are in place.
#include "random/reference_vector.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05exz(Integer o, Integer k0, double r[], Integer nr) { finish_reference_vector(o, k0, r, nr); }
