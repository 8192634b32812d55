// y90tbc: a real random number.
#include "testsupport/random_numbers.hpp"
#include "xel/y90.h"

double y90tbc(Integer dist, Integer seed[]) { return xel::testsupport::next_real(dist, seed); }
