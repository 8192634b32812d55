// f06pmf_f: A := alpha x y' + A, column-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments, then updates the matrix in place through its transpose.
void f06pmf_f(Integer m, Integer n, double alpha, const double x[], Integer incx, const double y[], Integer incy,
              double a[], Integer lda)
{
    const Integer bad = xel::Check().sizes(1, m, n).step(5, incx).step(7, incy).stride(9, lda, m);
    if (bad != 0) return void(f06aaz_f("F06PMF/DGER  ", bad, 13));

    // Read by rows the array is A', which gains alpha y x', so x and y trade places.
    xel::rank_one_update<double>(xel::full_matrix(n, m, a, lda), alpha, {y, n, incy}, {x, m, incx});
}
