// y90puc: prints two vectors of truth values.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

void y90puc(const char* outfile, const char* title, const char* head1, const char* head2, const Boolean bx[],
            const Boolean by[], Integer n)
{
    xel::testsupport::print_truths(outfile, {title, head1, head2}, bx, by, n);
}
