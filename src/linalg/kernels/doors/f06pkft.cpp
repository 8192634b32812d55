// f06pkf: solves op(A) z = x into x for a triangular band matrix held by diagonals.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pkf(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k, const double a[],
            Integer tda, double x[], Integer incx)
{
    const Integer bad = xel::Check()
                            .triangular(1, uplo, trans, diag)
                            .sizes(4, n, k)
                            .stride(7, tda, std::int64_t{k} + 1)
                            .stride(7, tda, n)
                            .step(9, incx);
    if (bad != 0) return f06aaz("f06pkf/dtbsv", bad);

    xel::triangular_solve_by_columns<double>(trans, diag, xel::columns_of_diagonals(uplo, n, k, a, tda), {x, n, incx});
}
