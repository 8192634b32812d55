// f06umf: a norm of a complex upper Hessenberg matrix.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

double f06umf(const char* norm, Integer n, const Complex a[], Integer tda, double*)
{
    return xel::norm_of<Complex>(xel::norm_letter(norm), {{a, tda}, n, n, xel::upper_hessenberg});
}
