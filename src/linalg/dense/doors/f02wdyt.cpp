// f02wdy, f02wdz: the numerical rank and the condition of a matrix; f02wdz_f takes a column-major one.
#include "linalg/dense/numerical_rank.hpp"
#include "xel/internal/f02.h"
#include "xel/internal/f04.h"

Integer f02wdy(Integer n, const double sv[], double tol) { return xel::numerical_rank(n, sv, tol); }

double f02wdz(Integer n, const double r[], Integer tdr, double work[], Integer* code)
{
    return xel::condition_of_triangle(n, {r, tdr}, f04jgr(n, r, tdr, work, code));
}
double f02wdz_f(Integer n, const double r[], Integer ldr, double work[])
{
    const xel::MatrixView<const double> by_columns{r, 1, ldr};
    return xel::condition_of_triangle(n, by_columns, xel::norm_of_inverse(n, by_columns, work));
}
