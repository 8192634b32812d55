// y90pkc: prints a labelled real number.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pkc(const char* outfile, const char* label, double x) { xel::testsupport::print_scalar(outfile, label, x); }
