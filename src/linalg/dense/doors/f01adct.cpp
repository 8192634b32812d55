// f01adc: the inverse of a real symmetric positive-definite matrix.
#include "frame/report.hpp"
#include "linalg/dense/inverse_beneath.hpp"
#include "xel/f01.h"

// Checks n and tda, then inverts the matrix in place. A failed inversion and an inverse judged to
// consist of rounding errors both end as XE_NOT_POS_DEF.
void f01adc(Integer n, double a[], Integer tda, XelError* fail)
{
    const xel::Report report("f01adc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    // The second test reads the inverse that the first call has left in a, so the order matters.
    if (!xel::invert_beneath(n, {a, tda}) || xel::is_inverse_of_rounding_errors(n, {a, tda}))
        return report.error<XE_NOT_POS_DEF>();
    report.success();
}
