// y90pgc: prints a labelled text.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pgc(const char* outfile, const char* label, const char* str)
{
    xel::testsupport::print_scalar(outfile, label, str);
}
