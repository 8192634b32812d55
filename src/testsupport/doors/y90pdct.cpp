// y90pdc: prints a real matrix.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Prints the part of a that form selects by the real rules: 'L' or 'Y' lower, 'U' or 'S' upper.
void y90pdc(const char* outfile, char form, const char* title, const double a[], Integer tda, Integer m, Integer n)
{
    xel::testsupport::print_matrix(outfile, title, xel::testsupport::Shown::real(form, m, n),
                                   xel::MatrixView<const double>{a, tda});
}
