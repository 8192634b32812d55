// f01bcy: adds the product of a conjugate transposed matrix with a vector to a vector given by its parts.
#include "frame/complex.hpp"
#include "xel/internal/f01.h"

void f01bcy(Integer m, Integer ncol, const Complex a[], Integer tda, const Complex x[], Integer incx, double yr[],
            double yi[])
{
    for (Integer r = 0; r < m; ++r)
        for (Integer j = 0; j < ncol; ++j) {
            const Complex term = xel::conjugate(a[std::ptrdiff_t{r} * tda + j]) * x[std::ptrdiff_t{r} * incx];
            yr[j] += term.re;
            yi[j] += term.im;
        }
}
