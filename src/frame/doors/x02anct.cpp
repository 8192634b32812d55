// x02anc: the safe range of complex arithmetic.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02anc() { return xel::smallest; }
