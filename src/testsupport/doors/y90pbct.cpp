// y90pbc: prints a complex matrix.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Prints the part of a that form selects by the complex rules: 'L' or 'E' lower, 'U' or 'H' upper.
void y90pbc(const char* outfile, char form, const char* title, const Complex a[], Integer tda, Integer m, Integer n)
{
    xel::testsupport::print_matrix(outfile, title, xel::testsupport::Shown::complex(form, m, n),
                                   xel::MatrixView<const Complex>{a, tda});
}
