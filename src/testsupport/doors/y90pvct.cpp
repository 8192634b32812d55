// y90pvc: prints an integer matrix.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Hands an integer matrix to the shared matrix printer, with form, m and n deciding which elements
// are shown.
void y90pvc(const char* outfile, char form, const char* title, Integer m, Integer n, const Integer ia[], Integer tda)
{
    xel::testsupport::print_matrix(outfile, title, xel::testsupport::Shown::real(form, m, n),
                                   xel::MatrixView<const Integer>{ia, tda});
}
