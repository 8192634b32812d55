// y90rvz: stores a row or column of a chained matrix.
#include <cstdio>

#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and stores the dense vector w as its row or
// column k.
void y90rvz(Integer n, Integer k, const char* which, Integer* nnz, double a[], Integer irow[], Integer icol[],
            Integer idima, Integer firstr[], Integer firstc[], double w[])
{
    using namespace xel::testsupport;
    // nnz goes in by address so the count can follow new entries. Failure is printed, not
    // returned, and the caller must check for itself.
    if (!scatter_line({.n = n,
                       .count = nnz,
                       .capacity = idima,
                       .a = a,
                       .row = irow,
                       .column = icol,
                       .first_in_row = firstr,
                       .first_in_column = firstc},
                      xel::same_letter(*which, 'R') ? Line::row : Line::column, k, w))
        std::puts(" Y90RVZ: IDIMA too small ");
}
