// f11zby, f11zbz: sort entries by their columns, or by their rows, and leave others in their order.
#include "linalg/sparse/coordinates.hpp"
#include "xel/internal/f11.h"

namespace {

constexpr Integer no_memory = 222;

}  // namespace

void f11zby(Integer n, Integer nnz, double a[], Integer irow[], Integer icol[], Integer istr[], Integer iwork[],
            Integer* ierr)
{
    *ierr = xel::sparse::sort_by(icol, irow, a, n, nnz, istr, iwork) ? 0 : no_memory;
}

void f11zbz(Integer n, Integer nnz, double a[], Integer irow[], Integer icol[], Integer istr[], Integer iwork[],
            Integer* ierr)
{
    *ierr = xel::sparse::sort_by(irow, icol, a, n, nnz, istr, iwork) ? 0 : no_memory;
}
