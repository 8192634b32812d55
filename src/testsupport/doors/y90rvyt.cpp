// y90rvy: gathers a row or column of a chained matrix.
#include "frame/letters.hpp"
#include "testsupport/chained_matrix.hpp"
#include "xel/internal/y90.h"

// Bundles the caller's arrays into one chained list and gathers its row or column k into the dense
// vector w.
void y90rvy(Integer n, Integer k, const char* which, double a[], Integer irow[], Integer icol[], Integer idima,
            Integer firstr[], Integer firstc[], double w[])
{
    using namespace xel::testsupport;
    // count is null because gathering gets no entry count; letters other than R select a column.
    gather_line({.n = n,
                 .count = nullptr,
                 .capacity = idima,
                 .a = a,
                 .row = irow,
                 .column = icol,
                 .first_in_row = firstr,
                 .first_in_column = firstc},
                xel::same_letter(*which, 'R') ? Line::row : Line::column, k, w);
}
