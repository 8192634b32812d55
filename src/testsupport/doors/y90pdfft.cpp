// y90pdf_f: prints a real column-major matrix on standard output.
#include <algorithm>

#include "testsupport/record_printers.hpp"
#include "xel/internal/y90.h"

// Prints a column-major matrix by giving the view a step of 1 between rows and lda between
// columns. Just the first character of form counts.
void y90pdf_f(const char* form, const char* title, Integer m, Integer n, const double a[], Integer lda, Integer,
              Integer titlelen)
{
    // The title's length is capped at 156.
    xel::testsupport::print_matrix_records({title, std::min<Integer>(titlelen, 156)},
                                           xel::testsupport::Shown::real(*form, m, n),
                                           xel::MatrixView<const double>{a, 1, lda});
}
