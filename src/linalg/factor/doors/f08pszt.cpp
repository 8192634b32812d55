// f08psz: the QR algorithm on a part of a complex Hessenberg matrix.
#include "linalg/factor/hessenberg_qr.hpp"
#include "xel/internal/f08.h"

void f08psz(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, Complex h[], Integer ldh, Complex w[],
            Integer iloz, Integer ihiz, Complex z[], Integer ldz, Integer* info)
{
    *info = 0;
    if (n == 0) return;
    const xel::MatrixView<Complex> vectors{z, ldz};
    *info = xel::iterate_qr<Complex>(
        {n, {ilo - 1, ihi}, {h, ldh}, wantt != 0, vectors.from(iloz - 1, 0), wantz ? ihiz - iloz + 1 : 0},
        xel::Eigenvalues(w));
}
