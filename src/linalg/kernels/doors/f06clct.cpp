// f06clc: the quotient of two complex numbers, bounded.
#include "linalg/kernels/safe_arithmetic.hpp"
#include "xel/f06.h"

Complex f06clc(double ar, double ai, double br, double bi, Boolean* fail)
{
    const xel::SafeQuotient<Complex> quotient = xel::safe_quotient(Complex{ar, ai}, Complex{br, bi});
    *fail = quotient.failed;
    return quotient.value;
}
