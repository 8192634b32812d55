// y90pac: prints a line of text.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pac(const char* outfile, const char* text) { xel::testsupport::print_line(outfile, text); }
