// y90ruw: stores a row of a chained symmetric matrix.
#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and scatters the dense vector w into line i of
// the symmetric matrix.
void y90ruw(Integer n, Integer i, Integer* nnz, double a[], Integer irow[], Integer icol[], Integer idima,
            Integer firstr[], Integer firstc[], double w[])
{
    // Designated initialisers must follow the order of the fields' declaration. nnz goes in by
    // address, so the caller's count can change.
    xel::testsupport::scatter_symmetric({.n = n,
                                         .count = nnz,
                                         .capacity = idima,
                                         .a = a,
                                         .row = irow,
                                         .column = icol,
                                         .first_in_row = firstr,
                                         .first_in_column = firstc},
                                        i, w);
}
