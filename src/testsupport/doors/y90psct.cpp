// y90psc: prints two vectors of real numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90psc(const char* outfile, const char* title, const char* head1, const char* head2, const double x[],
            const double y[], Integer n)
{
    xel::testsupport::print_vectors(outfile, {title, head1, head2}, x, y, n);
}
