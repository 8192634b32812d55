// f03abc: the determinant of a real symmetric positive-definite matrix.
#include <cmath>

#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "xel/f03.h"

// Finds the determinant by a Cholesky factorisation that keeps it as a mantissa and a power of
// two.
void f03abc(double a[], Integer tda, Integer n, double* det, double diag_inv[], XelError* fail)
{
    const xel::Report report("f03abc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    xel::ScaledDeterminant<double> determinant{1.0};
    if (xel::factorise_beside(n, {a, tda}, diag_inv, &determinant) != 0) return report.error<XE_NOT_POS_DEF>();
    // The exponent is tested before ldexp, which would otherwise return infinity or a value that
    // has lost digits. *det stays unset on failure.
    if (determinant.exponent > 1022) return report.error<XE_DET_OVERFLOW>();
    if (determinant.exponent < -1018) return report.error<XE_DET_UNDERFLOW>();

    *det = std::ldexp(determinant.mantissa, determinant.exponent);
    report.success();
}
