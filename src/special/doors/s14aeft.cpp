// s14aef_f: a derivative of psi at a real argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "special/exact_arguments.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

namespace {

// psi^(k)(x) for x < 0.
double at_negative(double x, Integer k)
{
    const double from_pole = x - std::nearbyint(x);
    const double beyond = xel::scaled_psi_derivative(k, 1.0 - x);
    if (k == 0 || std::fabs(from_pole) > 0.25) {
        const xel::Waves w = xel::waves_of_pi_times(x);
        return xel::reflected_polygamma(k, beyond, w.sin, w.cos, 1.0);
    }
    // Near a pole the power of the sine would magnify its rounding error. The sum of 1/(x + i)^(k + 1) over i >= 0 has
    // none; right are its terms from the largest on, left those before.
    const double right = xel::scaled_polygamma(k, from_pole), left = xel::scaled_polygamma(k, 1.0 - from_pole) - beyond;
    return xel::factorials[k] * (k % 2 == 0 ? left - right : left + right);
}

}  // namespace

double s14aef_f(double x, Integer k, Integer* ifail)
{
    const xel::IfailReport report("S14AEF", ifail);
    const char* const wrong_order = k < 0 ? "\n ** On entry, K .lt. 0: K = %16ld"
                                  : k > 6 ? "\n ** On entry, K .gt. 6: K = %16ld"
                                          : nullptr;
    if (wrong_order != nullptr) return report.error(1, wrong_order, k), 0.0;
    if (xel::at_polygamma_pole(x)) {
        report.error(1, "\n ** On entry, X is too close to a non-positive integer: X =  %13.5e", x);
        return 0.0;
    }

    if (x < 0.0) {
        report.success();
        return at_negative(x, k);
    }
    const double power = (k + 1) * std::log(x), limit = -std::log(xel::smallest);
    if (power > limit) return report.error(2, "\n ** Evaluation abandoned due to likelihood of underflow."), 0.0;
    if (power < -limit) return report.error(3, "\n ** Evaluation abandoned due to likelihood of overflow."), 0.0;
    report.success();
    return (k % 2 == 0 ? -1.0 : 1.0) * xel::factorials[k] * xel::scaled_psi_derivative(k, x);
}
