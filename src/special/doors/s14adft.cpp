// s14adf_f: s14acz_f with a failure indicator.
#include "frame/ifail.hpp"
#include "xel/internal/s14.h"

void s14adf_f(double x, Integer n, Integer m, double ans[], Integer* ifail)
{
    const xel::IfailReport report("S14ADF", ifail);
    Integer outcome;
    s14acz_f(x, n, 1, m, ans, &outcome);
    switch (outcome) {
        case 1:
            return report.error(1, " ** On entry, X.le.0.0 : X = %13.5e", x);
        case 2:
            return report.error(2, " ** On entry, N.lt.0 : N =%16ld", n);
        case 4:
            return report.error(3, " ** On entry, M.lt.1 : M =%16ld", m);
        case 5:
            return report.error(4,
                                " ** Computation halted due to likelihood of underflow. Either X or N + M - 1 is\n"
                                "    too large. X = %13.5e, N =%16ld, M =%16ld",
                                x, n, m);
        case 6:
            return report.error(5,
                                " ** Computation halted due to likelihood of overflow. Either X is too small or\n"
                                "    N + M - 1 is too large.\n    X = %13.5e, N =%16ld, M =%16ld",
                                x, n, m);
        default:
            report.success();
    }
}
