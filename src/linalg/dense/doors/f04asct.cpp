// f04asc: solves A x = b for a real symmetric positive-definite matrix, with iterative refinement.
#include "frame/report.hpp"
#include "xel/f03.h"
#include "xel/f04.h"

void f04asc(double a[], Integer tda, const double b[], Integer n, double x[], double diag_inv[], double r[],
            XelError* fail)
{
    const xel::Report report("f04asc", fail);

    xel::SilentError inner;
    double det_mantissa;
    Integer det_exponent, passes;
    f03aec(n, a, tda, diag_inv, &det_mantissa, &det_exponent, &inner);
    if (inner.failed()) return report.error<XE_NOT_POS_DEF>();

    f04afc(n, 1, a, tda, diag_inv, b, 1, x, 1, r, 1, &passes, &inner);
    if (inner.failed()) return report.pass_on(inner);
    report.success();
}
