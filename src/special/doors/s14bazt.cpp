// s14baz: an incomplete gamma ratio by its uniform expansion.
#include "special/incomplete_gamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

double s14baz(double a, double x, Boolean want_p, double tol, double log_safe)
{
    const double tail = uniform_tail(a, x, tol, log_safe);
    const bool tail_is_p = x < a;
    return (want_p != 0) == tail_is_p ? tail : 1.0 - tail;
}
