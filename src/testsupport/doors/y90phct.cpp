// y90phc: prints a labelled integer.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90phc(const char* outfile, const char* label, Integer k) { xel::testsupport::print_scalar(outfile, label, k); }
