// compare_ruf: compares two numbers for an ascending order.
#include "xel/internal/y90.h"

Integer compare_ruf(const void* x, const void* y)
{
    const double a = *static_cast<const double*>(x), b = *static_cast<const double*>(y);
    return a < b ? -1 : a == b ? 0 : 1;
}
