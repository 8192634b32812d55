// f04arc: solves A x = b for a real general matrix and one right-hand side.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/singularity.hpp"
#include "xel/f03.h"
#include "xel/f04.h"

void f04arc(Integer n, double a[], Integer tda, const double b[], double x[], XelError* fail)
{
    const xel::Report report("f04arc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    const xel::Workspace<Integer> pivot(n);
    if (!pivot) return report.out_of_memory();

    std::copy_n(b, n, x);

    xel::SilentError inner;
    double det_mantissa;
    Integer det_exponent;
    f03afc(n, a, tda, pivot, &det_mantissa, &det_exponent, &inner);
    if (inner.failed()) return report.pass_on(inner);
    const Integer judgement = xel::judge_factors<double>(n, {a, tda});
    if (judgement != XE_NOERROR) return report.error(judgement);

    f04ajc(n, 1, a, tda, pivot, x, 1, &inner);
    report.success();
}
