// x02alc: the largest finite number.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02alc() { return xel::largest_double; }
