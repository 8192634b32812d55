// x02ajc: the machine precision.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02ajc() { return xel::precision; }
