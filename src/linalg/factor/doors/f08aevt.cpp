// f08aev, f08aev_f: generate a reflector.
#include "linalg/factor/reflectors.hpp"
#include "xel/internal/f08.h"

// Makes one reflector and returns its scalar in tau; a vector has no row or column order, so both
// doors make the same call.
void f08aev(Integer n, double* alpha, double x[], Integer incx, double* tau)
{
    *tau = xel::make_reflector(n, *alpha, {x, incx});
}

void f08aev_f(Integer n, double* alpha, double x[], Integer incx, double* tau)
{
    *tau = xel::make_reflector(n, *alpha, {x, incx});
}
