// y90pjc: prints a labelled truth value.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90pjc(const char* outfile, const char* label, Boolean b)
{
    xel::testsupport::print_truth(outfile, label, b != 0);
}
