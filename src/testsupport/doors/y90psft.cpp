// y90psf: prints two vectors of real numbers.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

void y90psf(const char* outfile, const char* title, const char* head1, const char* head2, Integer n, const double x[],
            Integer, const double y[])
{
    xel::testsupport::print_vectors(outfile, {title, head1, head2}, x, y, n);
}
