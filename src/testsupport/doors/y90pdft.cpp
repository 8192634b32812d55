// y90pdf: prints a real matrix.
#include "testsupport/data_printers.hpp"
#include "xel/internal/y90.h"

// Prints like y90pdc, but takes form as a pointer and reads its first character alone, so it must
// not be null.
void y90pdf(const char* outfile, const char* form, const char* title, Integer m, Integer n, const double a[],
            Integer tda)
{
    xel::testsupport::print_matrix(outfile, title, xel::testsupport::Shown::real(*form, m, n),
                                   xel::MatrixView<const double>{a, tda});
}
