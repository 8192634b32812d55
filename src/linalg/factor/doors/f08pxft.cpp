// f08pxf: eigenvectors of a complex Hessenberg matrix by inverse iteration.
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Finds the eigenvectors that belong to selected eigenvalues of a complex Hessenberg matrix. It
// follows the real f08pkf: count the columns, check the request against the count, fulfil it.
// Complex eigenvalues do not come in pairs here, so each selected one takes one column and select
// can stay const.
void f08pxf(const char* side, const char* eigsrc, const char* initv, const Boolean select[], Integer n,
            const Complex h[], Integer ldh, Complex w[], Complex vl[], Integer ldvl, Complex vr[], Integer ldvr,
            Integer mm, Integer* m, Complex work[], double[], Integer ifaill[], Integer ifailr[], Integer* info)
{
    *m = 0;
    // Any nonzero flag counts once: 1, 0, 7 gives m = 2.
    for (Integer k = 0; k < n; ++k) *m += select[k] != 0;
    const xel::EigenvectorRequest<Complex> request{.side = side,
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
    // The position of ldvl is 10, one less than in f08pkf, as the eigenvalues are in one array.
    // The solver then takes work as doubles, two for each complex element, and the separate double
    // array is not read.
    if (xel::refuses("F08PXF/ZHSEIN", request.check(10, *m), info)) return;
    *info = request.fulfil(select, xel::Eigenvalues(w), reinterpret_cast<double*>(work));
}
