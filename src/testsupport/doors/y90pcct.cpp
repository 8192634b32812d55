// y90pcc: prints two complex matrices.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Prints a and b side by side under head1 and head2; one form, m and n select the shown part of
// both matrices.
void y90pcc(const char* outfile, char form, const char* title, const char* head1, const char* head2, const Complex a[],
            Integer tda, const Complex b[], Integer tdb, Integer m, Integer n)
{
    xel::testsupport::print_matrices(outfile, {title, head1, head2}, xel::testsupport::Shown::complex(form, m, n),
                                     xel::MatrixView<const Complex>{a, tda}, {b, tdb});
}
