// c05azc: finds a zero of a function whose values the caller supplies.
#include <algorithm>
#include <utility>

#include "frame/report.hpp"
#include "roots/bracketing.hpp"
#include "xel/c05.h"

using namespace xel::roots;

void c05azc(double* x, double* y, double* fx, double xtol, Integer ir, double c[17], Integer* ind, XelError* fail)
{
    const xel::Report report("c05azc", fail);
    // A call refused below leaves *ind at 0, so a caller who loops until it is 0 comes to an end.
    const Integer asked = std::exchange(*ind, 0);
    if (!is_request(asked)) return report.error<XE_ARG_INVALID>("ind", asked, "ind", "-1, 1, 2, 3, 4");
    if (!report.above("xtol", xtol, 0.0, "0.0")) return;
    if (ir < 0 || ir > 2) return report.error<XE_ARG_INVALID>("ir", ir, "ir", "0, 1, 2");

    *ind = asked;
    // c carries the search from one call to the next. Its elements c[0] and c[2] are the two ends
    // of the bracket, which may stand in either order, so they are sorted before the interval
    // around a pole is printed.
    switch (continue_search(c, ind, {xtol, ZeroTolerance::Kind{ir}}, x, y, fx)) {
        case Bracketing::found:
            return;
        case Bracketing::same_signs:
            return report.error<XE_FUNC_END_VAL>("x", "y", "x");
        case Bracketing::no_improvement:
            return report.error<XE_XTOL_TOO_SMALL>(xtol);
        case Bracketing::probable_pole:
            return report.error<XE_PROBABLE_POLE>(
                xel::Text("[%.17g,%.17g]", std::min(c[0], c[2]), std::max(c[0], c[2])));
    }
}
