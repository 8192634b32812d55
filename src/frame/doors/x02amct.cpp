// x02amc: the smallest positive number whose reciprocal does not overflow.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02amc() { return xel::smallest; }
