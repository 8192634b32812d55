// y90pef_f: prints two real column-major matrices on standard output.
#include <algorithm>

#include "testsupport/record_printers.hpp"
#include "testsupport/report_text.hpp"
#include "xel/internal/y90.h"

// Prints a and b from column-major storage, with steps of 1 and lda or ldb, over one shown part.
// The title's length is capped at 76.
void y90pef_f(const char* form, const char* title, const char* head1, const char* head2, Integer m, Integer n,
              const double a[], Integer lda, const double b[], Integer ldb, Integer, Integer titlelen, Integer head1len,
              Integer head2len)
{
    // The headings come with separate lengths; as named locals, first and second last through the
    // call below.
    const xel::testsupport::Start first(head1, head1len), second(head2, head2len);
    xel::testsupport::print_matrices_records({title, std::min<Integer>(titlelen, 76)}, {title, first, second},
                                             xel::testsupport::Shown::real(*form, m, n),
                                             xel::MatrixView<const double>{a, 1, lda}, {b, 1, ldb});
}
