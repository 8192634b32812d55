// f11jaw: brings the diagonal elements of a sparse symmetric matrix to the front.
#include "linalg/sparse/incomplete_cholesky.hpp"
#include "xel/internal/f11.h"

void f11jaw(Integer n, Integer* count, double a[], Integer limit, Integer irow[], Integer icol[], double dscale,
            Integer iwork[], Integer* ierr)
{
    *ierr = !xel::sparse::put_diagonal_first(n, count, limit, a, irow, icol, 1.0 + dscale, iwork);
}
