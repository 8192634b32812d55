// f08pxz: an eigenvector of a complex Hessenberg matrix by inverse iteration.
#include "linalg/factor/hessenberg_eigenvectors.hpp"
#include "xel/internal/f08.h"

void f08pxz(Boolean rightv, Boolean noinit, Integer n, const Complex h[], Integer ldh, const Complex* w, Complex v[],
            Complex b[], Integer, double rwork[], double eps3, double smlnum, Integer* info)
{
    // The real parts move to the front of v, and the imaginary parts to rwork.
    double* const re = reinterpret_cast<double*>(v);
    for (Integer k = 0; k < n; ++k) {
        rwork[k] = v[k].im;
        re[k] = v[k].re;
    }
    const bool converged =
        xel::iterate_inversely<Complex>(rightv ? RightSide : LeftSide, n, {h, ldh}, *w, {eps3, smlnum}, !noinit, re,
                                        rwork, reinterpret_cast<double*>(b));
    for (Integer k = n - 1; k >= 0; --k) v[k] = {re[k], rwork[k]};
    *info = converged ? 0 : 1;
}
