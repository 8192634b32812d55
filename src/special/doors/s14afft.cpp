// s14aff_f: a derivative of psi at a complex argument.
#include "frame/ifail.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// Takes orders 0 to 4; a bad order or a real argument at a pole gives failure 1 and the value 0,
// and any range failure gives 2.
Complex s14aff_f(Complex z, Integer k, Integer* ifail)
{
    constexpr Complex none{0.0, 0.0};

    const xel::IfailReport report("S14AFF", ifail);
    // Null means a valid order; otherwise this is the message for the side on which k fell out, so
    // k = 5 picks the second.
    const char* const wrong_order = k < 0 ? "\n ** On entry, K .lt. 0: K = %16ld"
                                  : k > 4 ? "\n ** On entry, K .gt. 4: K = %16ld"
                                          : nullptr;
    if (wrong_order != nullptr) return report.error(1, wrong_order, k), none;
    // The poles lie on the real axis, so the real part is tested just when the imaginary part is
    // exactly zero.
    if (z.im == 0.0 && at_polygamma_pole(z.re)) {
        report.error(1,
                     "\n ** On entry, Re(Z) is too close to a non-positive integer when Im(Z) .eq. 0.0:\n"
                     "    Re(Z) =  %13.5e",
                     z.re);
        return none;
    }

    Complex result = none;
    if (psi_derivative(k, z, result) == RangeOutcome::within) report.success();
    else report.error(2, "\n ** Evaluation abandoned due to likelihood of overflow");
    return result;
}
