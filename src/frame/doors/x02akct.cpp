// x02akc: the smallest positive normalised number.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02akc() { return xel::smallest; }
