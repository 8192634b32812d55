// f06raf_f: a norm of a real column-major matrix.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

double f06raf_f(const char* norm, Integer m, Integer n, const double a[], Integer lda, double*, Integer)
{
    return xel::norm_of<double>(xel::norm_letter(norm), {{a, 1, lda}, m, n});
}
