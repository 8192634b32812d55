// y90plc: prints a vector of complex numbers.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90plc(const char* outfile, const char* title, const Complex x[], Integer n)
{
    xel::testsupport::print_vector(outfile, title, x, n);
}
