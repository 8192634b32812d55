// f02wdy, f02wdz: the numerical rank and the condition of a matrix; f02wdz_f takes a column-major one.
#include "linalg/dense/numerical_rank.hpp"
#include "xel/internal/f02.h"

// Forwards to the shared rank and condition routines. Both condition doors first find the norm of
// the inverse, then pass it with the same triangle to condition_of_triangle.
Integer f02wdy(Integer n, const double sv[], double tol) { return xel::numerical_rank(n, sv, tol); }

double f02wdz(Integer n, const double r[], Integer tdr, double work[], Integer* code)
{
    // *code is written on failure alone, so the caller must set it beforehand to recognise
    // success.
    if (tdr < n) {
        *code = XE_2_INT_ARG_LT;
        return xel::out_of_range;
    }
    const xel::MatrixView<const double> triangle{r, tdr};
    const double norm_of_inverse = xel::norm_of_inverse(n, triangle, work);
    if (norm_of_inverse == xel::out_of_range) *code = XE_SVD_NOT_CONV;
    return xel::condition_of_triangle(n, triangle, norm_of_inverse);
}
double f02wdz_f(Integer n, const double r[], Integer ldr, double work[])
{
    const xel::MatrixView<const double> by_columns{r, 1, ldr};
    return xel::condition_of_triangle(n, by_columns, xel::norm_of_inverse(n, by_columns, work));
}
