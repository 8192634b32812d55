// y90pnf: prints a vector of integer numbers.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

void y90pnf(const char* outfile, const char* title, Integer n, const Integer ix[])
{
    xel::testsupport::print_vector(outfile, title, ix, n);
}
