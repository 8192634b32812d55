// s21cbf_f: the Jacobian elliptic functions of a complex argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/complex_elliptic.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Zeroes the results, tests ak2 and then the two parts of z, and evaluates only when all four
// tests pass. Each refusal carries number 1, so only the message tells which bound was broken.
void s21cbf_f(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, Integer* ifail)
{
    constexpr double limit = jacobi_limit;

    const xel::IfailReport report("S21CBF", ifail);
    *sn = *cn = *dn = {0.0, 0.0};
    if (ak2 < 0.0) return report.error(1, "\n ** On entry, AK2 .lt. 0.0: AK2 = %13.5e", ak2);
    if (ak2 > 1.0) return report.error(1, "\n ** On entry, AK2 .gt. 1.0: AK2 = %13.5e", ak2);
    // The real and imaginary parts are bounded separately, not the modulus of z, so both may equal
    // the limit at once.
    if (std::fabs(z.re) > limit)
        return report.error(1,
                            "\n ** On entry, abs(Re(Z)) is too large: abs(Re(Z)) = %13.5e.\n"
                            "It must be less than %13.5e",
                            std::fabs(z.re), limit);
    if (std::fabs(z.im) > limit)
        return report.error(1,
                            " ** On entry, abs(Im(Z)) is too large: abs(Im(Z)) = %13.5e\n"
                            "It must be less than %13.5e",
                            std::fabs(z.im), limit);

    const ComplexJacobiFunctions functions = jacobi_functions(z, ak2);
    *sn = functions.sn;
    *cn = functions.cn;
    *dn = functions.dn;
    report.success();
}
