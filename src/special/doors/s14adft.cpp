// s14adf_f: s14acz_f with a failure indicator.
#include "frame/ifail.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// Checks x, n and m in turn and reports the first bad one alone, before ans is touched. The
// computation is the one s14acz_f makes for kode 1, and its range outcome becomes the failure
// number.
void s14adf_f(double x, Integer n, Integer m, double ans[], Integer* ifail)
{
    const xel::IfailReport report("S14ADF", ifail);
    if (x <= 0.0) return report.error(1, " ** On entry, X.le.0.0 : X = %13.5e", x);
    if (n < 0) return report.error(2, " ** On entry, N.lt.0 : N =%16ld", n);
    if (m < 1) return report.error(3, " ** On entry, M.lt.1 : M =%16ld", m);
    // The false stands where s14acz_f passes kode == 2. With no kode to check, the numbers after n
    // are one lower than there: 3 for m, 4 for underflow and 5 for overflow.
    switch (scaled_psi_derivatives(x, n, false, m, ans)) {
        case RangeOutcome::within:
            return report.success();
        case RangeOutcome::underflow:
            return report.error(4,
                                " ** Computation halted due to likelihood of underflow. Either X or N + M - 1 is\n"
                                "    too large. X = %13.5e, N =%16ld, M =%16ld",
                                x, n, m);
        case RangeOutcome::overflow:
            return report.error(5,
                                " ** Computation halted due to likelihood of overflow. Either X is too small or\n"
                                "    N + M - 1 is too large.\n    X = %13.5e, N =%16ld, M =%16ld",
                                x, n, m);
    }
}
