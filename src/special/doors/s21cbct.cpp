// s21cbc: the Jacobian elliptic functions of a complex argument.
#include <cmath>

#include "frame/report.hpp"
#include "special/complex_elliptic.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Zeroes the three results first, so a refusal leaves them at zero. Error number 1 is set in
// advance for both refusals and goes back to 0 only after the evaluation.
void s21cbc(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, XelError* fail)
{
    const xel::Report report("s21cbc", fail);
    report.errnum(1);
    *sn = *cn = *dn = {0.0, 0.0};
    // Both ends of the range, 0 and 1, are accepted.
    if (ak2 < 0.0 || ak2 > 1.0) return report.error<XE_REAL>("ak2", ak2, "0.0 <= ak2 <= 1.0");
    if (std::fabs(z.re) > jacobi_limit || std::fabs(z.im) > jacobi_limit)
        return report.error<XE_COMPLEX>(
            "z", z.re, z.im, "abs(z.re) <= lambda && abs(z.im) <= lambda,\n where lambda = 1 / pow(X02AMC,0.5)");

    const ComplexJacobiFunctions functions = jacobi_functions(z, ak2);
    *sn = functions.sn;
    *cn = functions.cn;
    *dn = functions.dn;
    report.errnum(0).success();
}
