// f08pkf: eigenvectors of a real Hessenberg matrix by inverse iteration.
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "linalg/factor/info.hpp"
#include "linalg/factor/selected_columns.hpp"
#include "xel/internal/f08.h"

// Finds the eigenvectors that belong to selected eigenvalues of a Hessenberg matrix. The columns
// needed are counted first, because the check compares the request with that count; only then is
// the request fulfilled. An eigenvalue with a nonzero imaginary part belongs to a pair and takes
// two columns, so one real eigenvalue and one pair need 3.
void f08pkf(const char* side, const char* eigsrc, const char* initv, Boolean select[], Integer n, const double h[],
            Integer ldh, double wr[], const double wi[], double vl[], Integer ldvl, double vr[], Integer ldvr,
            Integer mm, Integer* m, double work[], Integer ifaill[], Integer ifailr[], Integer* info)
{
    *m = xel::count_selected_columns(n, select, [&](Integer k) { return wi[k] != 0.0 ? 2 : 1; });
    // The request only points to the caller's arrays, so the results land there directly.
    const xel::EigenvectorRequest<double> request{.side = side,
                                                  .eigsrc = eigsrc,
                                                  .initv = initv,
                                                  .n = n,
                                                  .h = h,
                                                  .ldh = ldh,
                                                  .vl = vl,
                                                  .ldvl = ldvl,
                                                  .vr = vr,
                                                  .ldvr = ldvr,
                                                  .mm = mm,
                                                  .ifaill = ifaill,
                                                  .ifailr = ifailr};
    // 11 is the position of ldvl in the parameter list. m is already set when the call is refused.
    if (xel::refuses("F08PKF/DHSEIN", request.check(11, *m), info)) return;
    // Only the real parts of the eigenvalues are changed.
    *info = request.fulfil(select, {wr, const_cast<double*>(wi)}, work);
}
