// y90pfc: prints a labelled complex number.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pfc(const char* outfile, const char* label, Complex z) { xel::testsupport::print_scalar(outfile, label, z); }
