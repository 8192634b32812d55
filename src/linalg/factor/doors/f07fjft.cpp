// f07fjf_f: the inverse of a matrix from its Cholesky factor; f07fjz_f, f07fjy_f: the product of a triangle and its
// transpose.
#include "linalg/factor/triangle_doors.hpp"
#include "xel/internal/f07.h"

static Integer multiply(Integer n, const xel::MatrixView<double>& a)
{
    xel::multiply_by_own_transpose(n, a);
    return 0;
}

void f07fjf_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer)
{
    xel::worker_on_lower_triangle("F07FJF/DPOTRI", uplo, n, a, lda, info, xel::invert_from_cholesky);
}
void f07fjz_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer)
{
    xel::worker_on_lower_triangle("F07FJZ/DLAUUM", uplo, n, a, lda, info, multiply);
}
void f07fjy_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer)
{
    xel::worker_on_lower_triangle("F07FJY/DLAUU2", uplo, n, a, lda, info, multiply);
}
