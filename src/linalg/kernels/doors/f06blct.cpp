// f06blc: a/b, bounded.
#include "linalg/kernels/safe_arithmetic.hpp"
#include "xel/f06.h"

double f06blc(double a, double b, Boolean* fail)
{
    const xel::SafeQuotient<double> quotient = xel::safe_quotient(a, b);
    *fail = quotient.failed;
    // The value is returned even after a failure, so callers must consult fail.
    return quotient.value;
}
