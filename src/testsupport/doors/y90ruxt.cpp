// y90rux: gathers a row of a chained symmetric matrix.
#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and gathers line i of the symmetric matrix
// into the dense vector w.
void y90rux(Integer n, Integer i, double a[], Integer irow[], Integer icol[], Integer idima, Integer firstr[],
            Integer firstc[], double w[])
{
    // The door takes no entry count, so count is null and gathering must not depend on it.
    xel::testsupport::gather_symmetric({.n = n,
                                        .count = nullptr,
                                        .capacity = idima,
                                        .a = a,
                                        .row = irow,
                                        .column = icol,
                                        .first_in_row = firstr,
                                        .first_in_column = firstc},
                                       i, w);
}
