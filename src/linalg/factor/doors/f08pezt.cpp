// f08pez, f08pez_f: the QR algorithm on a part of a real Hessenberg matrix.
#include "linalg/factor/hessenberg_qr.hpp"
#include "xel/internal/f08.h"

namespace {

// Runs the QR algorithm on rows and columns ilo to ihi of h, with the arguments repacked for the
// shared iteration. An empty matrix returns 0 before any offset is formed. The view of z starts at
// row iloz, and the row count tells the iteration how much of z to update: iloz = 2 and ihiz = 5
// give 4 rows from zero-based row 1, and 0 rows stand for no vectors.
Integer iterate(bool wantt, bool wantz, Integer n, Integer ilo, Integer ihi, const xel::MatrixView<double>& h,
                double wr[], double wi[], Integer iloz, Integer ihiz, const xel::MatrixView<double>& z)
{
    if (n == 0) return 0;
    return xel::iterate_qr<double>({n, {ilo - 1, ihi}, h, wantt, z.from(iloz - 1, 0), wantz ? ihiz - iloz + 1 : 0},
                                   {wr, wi});
}

}  // namespace

void f08pez(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh, double wr[],
            double wi[], Integer iloz, Integer ihiz, double z[], Integer ldz, Integer* info)
{
    *info = iterate(wantt, wantz, n, ilo, ihi, {h, ldh}, wr, wi, iloz, ihiz, {z, ldz});
}

void f08pez_f(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh, double wr[],
              double wi[], Integer iloz, Integer ihiz, double z[], Integer ldz, Integer* info)
{
    *info = iterate(wantt, wantz, n, ilo, ihi, {h, 1, ldh}, wr, wi, iloz, ihiz, {z, 1, ldz});
}
