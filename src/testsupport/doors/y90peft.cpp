// y90pef: prints two real matrices.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

// Prints like y90pec, with the sizes ahead of the matrices and form given as a pointer, of which
// the first character alone is read.
void y90pef(const char* outfile, const char* form, const char* title, const char* head1, const char* head2, Integer m,
            Integer n, const double a[], Integer tda, const double b[], Integer tdb)
{
    xel::testsupport::print_matrices(outfile, {title, head1, head2}, xel::testsupport::Shown::real(*form, m, n),
                                     xel::MatrixView<const double>{a, tda}, {b, tdb});
}
