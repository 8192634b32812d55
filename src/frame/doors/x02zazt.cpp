// x02zaz: nine machine constants in one call.
#include "frame/machine.hpp"
#include "xel/internal/frame.h"

void x02zaz(double r[9])
{
    r[0] = 2.0;
    r[1] = 53.0;
    r[2] = xel::precision;
    r[3] = 1.05418557512311e-08;  // its square root, correctly rounded
    r[4] = xel::smallest;
    r[5] = 0x1p-511;
    r[6] = 0x1p1022;
    r[7] = 0x1p511;
    r[8] = 0.0;
}
