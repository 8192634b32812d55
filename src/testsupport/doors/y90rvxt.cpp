// y90rvx: turns two rows or columns of a chained matrix.
#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and applies one rotation to lines i and j,
// which are either two rows or two columns.
void y90rvx(Integer n, Integer* nnz, Integer i, Integer j, double c, double s, const char* rowflag, double a[],
            Integer irow[], Integer icol[], Integer idima, Integer firstr[], Integer firstc[], double w1[], double w2[])
{
    using namespace xel::testsupport;
    // Letters other than R select columns, so a mistyped rowflag is not reported.
    rotate_lines({.n = n,
                  .count = nnz,
                  .capacity = idima,
                  .a = a,
                  .row = irow,
                  .column = icol,
                  .first_in_row = firstr,
                  .first_in_column = firstc},
                 xel::same_letter(*rowflag, 'R') ? Line::row : Line::column, i, j, {c, s}, w1, w2);
}
