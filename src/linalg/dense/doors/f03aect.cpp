// f03aec: Cholesky factorisation of a real symmetric positive-definite matrix, with its determinant.
#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "xel/f03.h"

// Factorises as f03abc does, but returns the determinant as det_mant times 2 to the power det_exp,
// so it needs no range test.
void f03aec(Integer n, double a[], Integer tda, double diag_inv[], double* det_mant, Integer* det_exp, XelError* fail)
{
    const xel::Report report("f03aec", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    xel::ScaledDeterminant<double> determinant{1.0};
    // Both parts are handed out even on failure, so check the error before using them.
    const Integer failed = xel::factorise_beside(n, {a, tda}, diag_inv, &determinant);
    *det_mant = determinant.mantissa;
    *det_exp = determinant.exponent;
    if (failed != 0) return report.error<XE_NOT_POS_DEF>();
    report.success();
}
