// e04abc: the minimum of a function of one variable from its values.
#include "optim/small/doors/interval_call.hpp"
#include "xel/e04.h"

// Wraps the caller's function for minimise_on_interval and hands back what that finds; input that
// isn't accepted leaves x and f untouched.
void e04abc(Xel_LineFunction funct, double e1, double e2, double* a, double* b, Integer max_fun, double* x, double* f,
            Xel_Comm* comm, XelError* fail)
{
    xel::optim::IntervalCall call("e04abc", fail, comm);
    if (!call.accepts({*a, *b, e1, e2, max_fun}, 3)) return;
    const auto value = [&](double at) {
        // A function that sets no value thus yields NAN, not an indeterminate number.
        double f_there = NAN;
        funct(at, &f_there, call.next());
        return f_there;
    };
    const xel::optim::IntervalMinimum found = minimise_on_interval(value, call.problem);
    *x = found.x;
    *f = found.f;
    call.finish(found, a, b);
}
