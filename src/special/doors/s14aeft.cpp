// s14aef_f: a derivative of psi at a real argument.
#include "frame/ifail.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// Takes orders 0 to 6 and refuses a bad order or a pole with failure 1 and the value 0. Otherwise
// the range outcome decides between success, 2 and 3.
double s14aef_f(double x, Integer k, Integer* ifail)
{
    const xel::IfailReport report("S14AEF", ifail);
    // The pointer serves as both test and message: null means that k is in range, and k = 7 picks
    // the second text.
    const char* const wrong_order = k < 0 ? "\n ** On entry, K .lt. 0: K = %16ld"
                                  : k > 6 ? "\n ** On entry, K .gt. 6: K = %16ld"
                                          : nullptr;
    if (wrong_order != nullptr) return report.error(1, wrong_order, k), 0.0;
    if (at_polygamma_pole(x)) {
        report.error(1, "\n ** On entry, X is too close to a non-positive integer: X =  %13.5e", x);
        return 0.0;
    }

    // This is returned for all three outcomes, so it starts at 0 in case a failed evaluation
    // leaves it unset.
    double result = 0.0;
    switch (psi_derivative(k, x, result)) {
        case RangeOutcome::within:
            report.success();
            break;
        case RangeOutcome::underflow:
            report.error(2, "\n ** Evaluation abandoned due to likelihood of underflow.");
            break;
        case RangeOutcome::overflow:
            report.error(3, "\n ** Evaluation abandoned due to likelihood of overflow.");
            break;
    }
    return result;
}
