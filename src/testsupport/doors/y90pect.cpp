// y90pec: prints two real matrices.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Prints a and b side by side, each with its own stride, while form, m and n select the same
// elements in both.
void y90pec(const char* outfile, char form, const char* title, const char* head1, const char* head2, const double a[],
            Integer tda, const double b[], Integer tdb, Integer m, Integer n)
{
    xel::testsupport::print_matrices(outfile, {title, head1, head2}, xel::testsupport::Shown::real(form, m, n),
                                     xel::MatrixView<const double>{a, tda}, {b, tdb});
}
