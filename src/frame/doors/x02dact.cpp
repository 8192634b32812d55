// x02dac: whether underflow is to be avoided for speed.
#include "frame/machine.hpp"
#include "xel/frame.h"

Boolean x02dac() { return FALSE; }
