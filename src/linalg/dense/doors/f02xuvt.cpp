// f02xuv, f02xuv_f: one implicit QR sweep over a block of a bidiagonal matrix.
#include "linalg/dense/bidiagonal_steps.hpp"
#include "xel/internal/f02.h"

// Makes one QR sweep over rows k1 to k2, counted from 1: with the supplied first rotation, or
// without a shift. f02xuv_f maps its option letter and takes the same path.
void f02xuv(Integer option, Integer k1, Integer k2, double d[], double e[], double c, double s, Boolean wantlr,
            double cl[], double sl[], Boolean wantz, double cz[], double sz[])
{
    if (k1 < 1 || k1 >= k2) return;
    // For k1 = 3 and k2 = 6, first is 2 and last is 3, so the block runs from d[2] to d[5]; last
    // is an offset within the block.
    const Integer first = k1 - 1, last = k2 - k1;
    const xel::KeptRotations of_rows = xel::wanted(wantlr, cl, sl, first);
    const xel::KeptRotations of_columns = xel::wanted(wantz, cz, sz, first);
    if (option == Xel_Supplied) xel::shifted_sweep(last, d + first, e + first, {c, s}, of_rows, of_columns);
    else xel::unshifted_sweep(last, d + first, e + first, of_rows, of_columns);
}

void f02xuv_f(const char* option, Integer k1, Integer k2, double d[], double e[], double c, double s, Boolean wantlr,
              double cl[], double sl[], Boolean wantz, double cz[], double sz[], Integer)
{
    // Setting bit 0x20 folds ASCII capitals to small letters, so N and n are alike.
    const Integer shift = (*option | 0x20) == 'n' ? Integer{Xel_Supplied} : Integer{Xel_NoOption};
    f02xuv(shift, k1, k2, d, e, c, s, wantlr, cl, sl, wantz, cz, sz);
}
