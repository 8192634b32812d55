// y90pmc: prints two vectors of complex numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pmc(const char* outfile, const char* title, const char* head1, const char* head2, const Complex x[],
            const Complex y[], Integer n)
{
    xel::testsupport::print_vectors(outfile, {title, head1, head2}, x, y, n);
}
