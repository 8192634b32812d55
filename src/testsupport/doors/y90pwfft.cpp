// y90pwf_f: prints two integer column-major matrices on standard output.
#include "testsupport/record_printers.hpp"
#include "xel/internal/y90.h"

// Prints two integer matrices as records, reading both letters and sizes once for the pair.
void y90pwf_f(const char* form, const char* title, const char* head1, const char* head2, Integer m, Integer n,
              const Integer ia[], Integer lda, const Integer ib[], Integer ldb)
{
    // Row step 1 and column step lda make element (i, j) ia[i + j * lda].
    xel::testsupport::print_matrices_records({title, 76}, {title, head1, head2},
                                             xel::testsupport::Shown::real(*form, m, n),
                                             xel::MatrixView<const Integer>{ia, 1, lda}, {ib, 1, ldb});
}
