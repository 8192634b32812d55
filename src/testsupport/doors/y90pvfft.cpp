// y90pvf_f: prints an integer column-major matrix on standard output.
#include "testsupport/record_printers.hpp"
#include "xel/internal/y90.h"

void y90pvf_f(const char* form, const char* title, Integer m, Integer n, const Integer ia[], Integer lda)
{
    xel::testsupport::print_matrix_records({title, 76}, xel::testsupport::Shown::real(*form, m, n),
                                           xel::MatrixView<const Integer>{ia, 1, lda});
}
