// s21cbf_f: the Jacobian elliptic functions of a complex argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

void s21cbf_f(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, Integer* ifail)
{
    constexpr double limit = xel::jacobi_limit;

    const xel::IfailReport report("S21CBF", ifail);
    *sn = *cn = *dn = {0.0, 0.0};
    if (ak2 < 0.0) return report.error(1, "\n ** On entry, AK2 .lt. 0.0: AK2 = %13.5e", ak2);
    if (ak2 > 1.0) return report.error(1, "\n ** On entry, AK2 .gt. 1.0: AK2 = %13.5e", ak2);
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

    // Functions of the real part, and of the imaginary one with the parameters exchanged.
    const auto [s, c, d] = xel::jacobi_functions(z.re, ak2, 1.0 - ak2);
    if (z.im == 0.0) {
        *sn = {s, 0.0};
        *cn = {c, 0.0};
        *dn = {d, 0.0};
    } else if (ak2 == 0.0) {
        // Sine and cosine. A zero stays one where the hyperbolic function overflows.
        const auto times = [](double wave, double growth) { return wave == 0.0 ? 0.0 : wave * growth; };
        const double cosh = std::cosh(z.im), sinh = std::sinh(z.im);
        *sn = {times(s, cosh), times(c, sinh)};
        *cn = {times(c, cosh), times(-s, sinh)};
        *dn = {1.0, 0.0};
    } else {
        const auto [s1, c1, d1] = xel::jacobi_functions(z.im, 1.0 - ak2, ak2);
        const double scale = 1.0 / (c1 * c1 + ak2 * s * s * s1 * s1);
        *sn = {s * d1 * scale, c * d * s1 * c1 * scale};
        *cn = {c * c1 * scale, -s * d * s1 * d1 * scale};
        *dn = {d * c1 * d1 * scale, -ak2 * s * c * s1 * scale};
    }
    report.success();
}
