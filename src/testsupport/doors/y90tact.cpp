// y90tac: the next random number in [0, 1).
#include "testsupport/random_numbers.hpp"
#include "xel/y90.h"

double y90tac(Integer seed[]) { return xel::testsupport::next_uniform(seed); }
