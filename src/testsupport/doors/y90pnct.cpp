// y90pnc: prints a vector of integer numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pnc(const char* outfile, const char* title, const Integer ix[], Integer n)
{
    xel::testsupport::print_vector(outfile, title, ix, n);
}
