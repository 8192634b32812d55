// f08asv: generates a complex reflector.
#include "linalg/factor/reflectors.hpp"
#include "xel/internal/f08.h"

void f08asv(Integer n, Complex* alpha, Complex x[], Integer incx, Complex* tau)
{
    *tau = xel::make_reflector(n, *alpha, {x, incx});
}
