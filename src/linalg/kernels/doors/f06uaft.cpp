// f06uaf: a norm of a complex matrix.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

double f06uaf(const char* norm, Integer m, Integer n, const Complex a[], Integer tda, double*)
{
    return xel::norm_of<Complex>(xel::norm_letter(norm), {{a, tda}, m, n});
}
