// f11xaf, f11xec: multiply a vector by a sparse matrix.
#include "linalg/sparse/coordinates.hpp"
#include "linalg/sparse/products.hpp"
#include "linalg/sparse/set_up.hpp"
#include "xel/internal/f11.h"

namespace {

// 2: its size is impossible; 3: it is no valid list; 0.
Integer fault_of_list(const xel::sparse::Entries& matrix, xel::sparse::Kind kind)
{
    using xel::sparse::ListFault;
    const ListFault fault = check_list(matrix.n, matrix.nnz, matrix.row, matrix.column, kind).fault;
    // Relies on the order of the enumerators: those up to too_many are about n and nnz, those
    // after it about the entries. A new fault has to go on its proper side.
    return fault == ListFault::none ? 0 : fault <= ListFault::too_many ? 2 : 3;
}

}  // namespace

// An ierr of 1 stands for an unknown check as well as for an unknown trans. trans is looked at
// last, so a bad list is reported first, as 2 or 3. With 'N' for check the list is used as it
// stands, and its indices must be valid.
void f11xaf(const char* trans, Integer n, Integer nnz, const double a[], const Integer irow[], const Integer icol[],
            const char* check, const double x[], double y[], Integer* ierr)
{
    using xel::is_letter;
    const xel::sparse::Entries matrix{n, nnz, a, irow, icol};
    *ierr = is_letter(check, 'C') ? fault_of_list(matrix, xel::sparse::Kind::general) : is_letter(check, 'N') ? 0 : 1;
    if (*ierr != 0) return;
    if (is_letter(trans, 'N')) multiply(matrix, x, y);
    else if (is_letter(trans, 'T')) multiply_transposed(matrix, x, y);
    else *ierr = 1;
}

void f11xec(Integer n, Integer nnz, const double a[], const Integer irow[], const Integer icol[],
            Xel_SparseSym_CheckType check, const double x[], double y[], Integer* ierr)
{
    const xel::sparse::Entries matrix{n, nnz, a, irow, icol};
    *ierr = check == Xel_SparseSym_Check   ? fault_of_list(matrix, xel::sparse::Kind::symmetric)
          : check == Xel_SparseSym_NoCheck ? 0
                                           : 1;
    // y is written only if ierr is 0; after a refusal it keeps its old elements.
    if (*ierr == 0) multiply_symmetric(matrix, x, y);
}
