// x01aaf_f: pi.
#include "frame/machine.hpp"
#include "xel/frame.h"

double x01aaf_f() { return xel::pi; }
