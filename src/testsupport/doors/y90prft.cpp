// y90prf: prints a vector of real numbers.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

void y90prf(const char* outfile, const char* title, Integer n, const double x[])
{
    xel::testsupport::print_vector(outfile, title, x, n);
}
