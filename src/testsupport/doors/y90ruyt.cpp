// y90ruy: turns two rows and columns of a chained symmetric matrix.
#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and applies the rotation given by c and s to
// rows and columns i and j together.
void y90ruy(Integer n, Integer* nnz, Integer i, Integer j, double c, double s, double a[], Integer irow[],
            Integer icol[], Integer idima, Integer firstr[], Integer firstc[], double w1[], double w2[])
{
    // nnz goes in by address because a rotation can create entries; idima bounds the room for
    // them.
    xel::testsupport::rotate_symmetric({.n = n,
                                        .count = nnz,
                                        .capacity = idima,
                                        .a = a,
                                        .row = irow,
                                        .column = icol,
                                        .first_in_row = firstr,
                                        .first_in_column = firstc},
                                       i, j, {c, s}, w1, w2);
}
