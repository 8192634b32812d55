// y90rtx: a real matrix from its Jordan blocks and vectors.
#include "testsupport/jordan_matrices.hpp"
#include "xel/y90.h"

void y90rtx(Integer n, Integer nblk, const Integer blk[], const double wr[], const double wi[], double a[], Integer tda,
            const double x[], Integer tdx, const double y[], Integer tdy, double w[], Integer tdw)
{
    xel::testsupport::form_from_jordan_blocks(n, {nblk, blk}, wr, wi, {a, tda}, {x, tdx}, {y, tdy}, {w, tdw});
}
