// e04bbc: the minimum of a function of one variable from its values and slopes.
#include "optim/small/doors/interval_call.hpp"
#include "xel/e04.h"

// Wraps the caller's function, which gives value and slope together, for minimise_with_slopes and
// hands back the point found with both; input that isn't accepted leaves them untouched.
void e04bbc(Xel_LineFunctionWithSlope funct, double e1, double e2, double* a, double* b, Integer max_fun, double* x,
            double* f, double* g, Xel_Comm* comm, XelError* fail)
{
    xel::optim::IntervalCall call("e04bbc", fail, comm);
    if (!call.accepts({*a, *b, e1, e2, max_fun}, 2)) return;
    const auto value = [&](double at, double& slope) {
        double f_there = NAN;
        funct(at, &f_there, &slope, call.next());
        return f_there;
    };
    const xel::optim::IntervalMinimum found = minimise_with_slopes(value, call.problem);
    *x = found.x;
    *f = found.f;
    *g = found.slope;
    // The results are stored first, however the search ended.
    call.finish(found, a, b);
}
