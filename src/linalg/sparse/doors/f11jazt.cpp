// f11jaz: checks the list of a sparse matrix.
#include "linalg/sparse/coordinates.hpp"
#include "xel/internal/f11.h"

void f11jaz(Integer n, Integer nnz, const Integer irow[], const Integer icol[], Boolean sym, Integer* ipos,
            Integer* code)
{
    using xel::sparse::Kind;
    // The fault goes out as the number of its enumerator, so reordering ListFault would change the
    // codes that callers get. Any sym but 0 means symmetric.
    const auto found = xel::sparse::check_list(n, nnz, irow, icol, sym ? Kind::symmetric : Kind::general);
    *ipos = found.entry;
    *code = static_cast<Integer>(found.fault);
}
