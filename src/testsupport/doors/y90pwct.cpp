// y90pwc: prints two integer matrices.
#include "testsupport/data_printers.hpp"
#include "xel/y90.h"

// Hands two integer matrices to one printer call, where a single m, n and form hold for both while
// each keeps its own stride.
void y90pwc(const char* outfile, char form, const char* title, const char* head1, const char* head2, Integer m,
            Integer n, const Integer ia[], Integer tda, const Integer ib[], Integer tdb)
{
    xel::testsupport::print_matrices(outfile, {title, head1, head2}, xel::testsupport::Shown::real(form, m, n),
                                     xel::MatrixView<const Integer>{ia, tda}, {ib, tdb});
}
