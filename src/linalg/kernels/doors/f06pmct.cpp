// f06pmc: A := alpha x y' + A, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments, then updates the matrix in place; x has m elements and y has n.
void f06pmc(Integer m, Integer n, double alpha, const double x[], Integer incx, const double y[], Integer incy,
            double a[], Integer tda)
{
    // The numbers are argument positions: tda is the ninth.
    const Integer bad = xel::Check().sizes(1, m, n).step(5, incx).step(7, incy).stride(9, tda, n);
    if (bad != 0) return f06aaz("f06pmc/dger", bad);

    xel::rank_one_update<double>(xel::full_matrix(m, n, a, tda), alpha, {x, m, incx}, {y, n, incy});
}
