// x02ahc: 2^64, the largest argument of some complex functions.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x02ahc() { return 0x1p64; }
