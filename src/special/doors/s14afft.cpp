// s14aff_f: a derivative of psi at a complex argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/exact_arguments.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

namespace {

Complex reflected(Complex z, Integer k)
{
    // The sine and cosine of pi z, less their exponential growth.
    const xel::Waves w = xel::waves_of_pi_times(z.re);
    const double twice_y = 2.0 * xel::pi * std::fabs(z.im), damping = std::exp(-twice_y);
    const double cosh = 0.5 * (1.0 + damping), sinh = std::copysign(-0.5 * std::expm1(-twice_y), z.im);
    const Complex mirrored = xel::scaled_polygamma(k, Complex{1.0, 0.0} - z);
    return xel::reflected_polygamma(k, mirrored, {w.sin * cosh, w.cos * sinh}, {w.cos * cosh, -w.sin * sinh}, damping);
}

}  // namespace

Complex s14aff_f(Complex z, Integer k, Integer* ifail)
{
    constexpr Complex none{0.0, 0.0};

    const xel::IfailReport report("S14AFF", ifail);
    const char* const wrong_order = k < 0 ? "\n ** On entry, K .lt. 0: K = %16ld"
                                  : k > 4 ? "\n ** On entry, K .gt. 4: K = %16ld"
                                          : nullptr;
    if (wrong_order != nullptr) return report.error(1, wrong_order, k), none;
    if (z.im == 0.0 && xel::at_polygamma_pole(z.re)) {
        report.error(1,
                     "\n ** On entry, Re(Z) is too close to a non-positive integer when Im(Z) .eq. 0.0:\n"
                     "    Re(Z) =  %13.5e",
                     z.re);
        return none;
    }

    const double sign = k % 2 == 0 ? -1.0 : 1.0;
    const Complex result = z.re < 0.0 ? reflected(z, k) : sign * xel::factorials[k] * xel::scaled_polygamma(k, z);
    const bool known = !std::isnan(z.re) && !std::isnan(z.im);
    if (known && !(std::isfinite(result.re) && std::isfinite(result.im)))
        return report.error(2, "\n ** Evaluation abandoned due to likelihood of overflow"), none;
    report.success();
    return result;
}
