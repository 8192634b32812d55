// y90prc: prints a vector of real numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90prc(const char* outfile, const char* title, const double x[], Integer n)
{
    xel::testsupport::print_vector(outfile, title, x, n);
}
