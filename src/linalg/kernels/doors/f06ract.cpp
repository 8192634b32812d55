// f06rac: a norm of a real matrix.
#include "linalg/kernels/norms.hpp"
#include "xel/f06.h"

double f06rac(NormOption norm, Integer m, Integer n, const double a[], Integer tda, double*)
{
    return xel::norm_of<double>(norm, {{a, tda}, m, n});
}
