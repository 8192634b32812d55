// f04adc: solves A X = B for a complex general matrix.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "linalg/dense/singularity.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f03.h"
#include "xel/f04.h"

void f04adc(Integer n, Integer nrhs, Complex a[], Integer tda, const Complex b[], Integer tdb, Complex x[], Integer tdx,
            XelError* fail)
{
    const xel::Report report("f04adc", fail);
    if (!xel::accepts_system(report, n, nrhs, tda, tdb) || !report.spans("tdx", tdx, "nrhs", nrhs)) return;

    const xel::Workspace<Integer> pivot(n);
    if (!pivot) return report.out_of_memory();

    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, x, tdx);

    xel::SilentError inner;
    Complex det_mantissa;
    Integer det_exponent;
    f03ahc(n, a, tda, pivot, &det_mantissa, &det_exponent, &inner);
    if (inner.failed()) return report.pass_on(inner);
    const Integer judgement = xel::judge_factors<Complex>(n, {a, tda});
    if (judgement != XE_NOERROR) return report.error(judgement);

    f04akc(n, nrhs, a, tda, pivot, x, tdx, &inner);
    report.success();
}
