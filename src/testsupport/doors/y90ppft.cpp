// y90ppf: prints two vectors of integer numbers.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

void y90ppf(const char* outfile, const char* title, const char* head1, const char* head2, Integer n, const Integer ix[],
            Integer, const Integer iy[])
{
    xel::testsupport::print_vectors(outfile, {title, head1, head2}, ix, iy, n);
}
