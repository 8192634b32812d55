// y90ppc: prints two vectors of integer numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90ppc(const char* outfile, const char* title, const char* head1, const char* head2, const Integer ix[],
            const Integer iy[], Integer n)
{
    xel::testsupport::print_vectors(outfile, {title, head1, head2}, ix, iy, n);
}
