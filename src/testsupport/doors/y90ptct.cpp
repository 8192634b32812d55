// y90ptc: prints a vector of truth values.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90ptc(const char* outfile, const char* title, const Boolean bx[], Integer n)
{
    xel::testsupport::print_truths(outfile, title, bx, n);
}
