// s21ccf_f: the theta functions.
#include "frame/ifail.hpp"
#include "special/theta.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Refuses k outside 0 to 4 and q outside 0 to 1 with number 1, then turns the outcome of theta
// into a report: success, number 2 for an infinite value, or number 1 for an x that k and q rule
// out.
double s21ccf_f(Integer k, double x, double q, Integer* ifail)
{
    const xel::IfailReport report("S21CCF", ifail);
    // The comma operator reports first and then yields 0.0, so each check can refuse and return in
    // one statement.
    const auto refuse = [&](const char* message, auto value) { return report.error(1, message, value), 0.0; };
    if (k < 0) return refuse(" ** On entry, k < 0: k = %ld", k);
    if (k > 4) return refuse(" ** On entry, k > 4: k = %ld", k);
    if (q < 0.0) return refuse(" ** On entry, q < 0.0: q = %13.5e", q);
    if (q > 1.0) return refuse(" ** On entry, q > 1.0: q = %13.5e", q);

    const Theta result = theta(k, x, q);
    if (result.outcome == Theta::found) {
        report.success();
    } else if (result.outcome == Theta::infinite) {
        report.error(2,
                     " ** Evaluation abandoned because the function value is infinite:\n"
                     "    k = %ld, x = %13.5e, q = %13.5e",
                     k, x, q);
    } else if (k == 1) {
        report.error(1,
                     " ** On entry, (x - 0.5) must not be an integer when q = 1.0 and k = 1:\n"
                     "    x = %13.5e)",
                     x);
    } else {
        report.error(1, " ** On entry, x must not be an integer when q = 1.0 and k = 2:\n    x = %13.5e", x);
    }
    // The value from theta is returned for every outcome, including those reported as errors.
    return result.value;
}
