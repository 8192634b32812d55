// s21cbc: the Jacobian elliptic functions of a complex argument.
#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "xel/internal/s21.h"

void s21cbc(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, XelError* fail)
{
    const xel::Report report("s21cbc", fail);
    Integer ifail = xel::silent_soft;
    s21cbf_f(z, ak2, sn, cn, dn, &ifail);
    report.errnum(ifail);
    if (ifail == 0) return report.success();

    if (ak2 < 0.0 || ak2 > 1.0) return report.error<XE_REAL>("ak2", ak2, "0.0 <= ak2 <= 1.0");
    report.error<XE_COMPLEX>("z", z.re, z.im,
                             "abs(z.re) <= lambda && abs(z.im) <= lambda,\n where lambda = 1 / pow(X02AMC,0.5)");
}
