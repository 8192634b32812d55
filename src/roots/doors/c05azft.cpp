// c05azf_f: c05azc with a failure indicator.
#include <utility>

#include "frame/ifail.hpp"
#include "roots/bracketing.hpp"
#include "xel/internal/c05.h"

using namespace xel::roots;

void c05azf_f(double* x, double* y, double* fx, double xtol, Integer ir, double c[17], Integer* ind, Integer* ifail)
{
    const xel::IfailReport report("C05AZF", ifail);
    // After a call refused with error 2 or 3, *ind stays 0.
    const Integer asked = std::exchange(*ind, 0);
    if (!is_request(asked)) return report.error(2);
    // The negated comparison refuses a NaN in xtol, too.
    if (!(xtol > 0.0) || ir < 0 || ir > 2) return report.error(3);

    *ind = asked;
    const Bracketing outcome = continue_search(c, ind, {xtol, ZeroTolerance::Kind{ir}}, x, y, fx);
    // While the search waits for another value, the outcome is not looked at and nothing is
    // reported; success or an error follows only once *ind is back at 0.
    if (*ind != 0) return;
    switch (outcome) {
        case Bracketing::found:
            return report.success();
        case Bracketing::same_signs:
            return report.error(1);
        case Bracketing::probable_pole:
            return report.error(4);
        case Bracketing::no_improvement:
            return report.error(5);
    }
}
