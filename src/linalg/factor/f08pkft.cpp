// f08pkf: eigenvectors of a real Hessenberg matrix by inverse iteration.
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

namespace {

// Marks the first member of each pair in place of either, and returns the number of columns for all that is selected.
Integer count_columns(Integer n, const double wi[], Boolean select[])
{
    Integer columns = 0;
    for (Integer k = 0; k < n; ++k) {
        const bool pair = wi[k] != 0.0 && k + 1 < n;
        if (pair) {
            select[k] = select[k] || select[k + 1];
            select[k + 1] = FALSE;
        }
        // One that lacks its partner has a complex vector all the same.
        if (select[k]) columns += wi[k] != 0.0 ? 2 : 1;
        if (pair) ++k;
    }
    return columns;
}

}  // namespace

void f08pkf(const char* side, const char* eigsrc, const char* initv, Boolean select[], Integer n, const double h[],
            Integer ldh, double wr[], const double wi[], double vl[], Integer ldvl, double vr[], Integer ldvr,
            Integer mm, Integer* m, double work[], Integer ifaill[], Integer ifailr[], Integer* info)
{
    *m = count_columns(n, wi, select);
    const xel::EigenvectorRequest<double> request{side, eigsrc, initv, n,  h,      ldh,   vl,
                                                  ldvl, vr,     ldvr,  mm, ifaill, ifailr};
    if (xel::refuses("F08PKF/DHSEIN", request.check(11, *m), info)) return;
    // Of the eigenvalues only the real parts are changed.
    *info = request.fulfil(select, {wr, const_cast<double*>(wi)}, work);
}
