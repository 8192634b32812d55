// f06rmf and f06rmf_f: a norm of a real upper Hessenberg matrix, stored by rows or by columns.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

double f06rmf(const char* norm, Integer n, const double a[], Integer tda, double*)
{
    return xel::norm_of<double>(xel::norm_letter(norm), {{a, tda}, n, n, xel::upper_hessenberg});
}

double f06rmf_f(const char* norm, Integer n, const double a[], Integer lda, double*, Integer)
{
    return xel::norm_of<double>(xel::norm_letter(norm), {{a, 1, lda}, n, n, xel::upper_hessenberg});
}
