// Looks around a point where the gradient vanishes for a lower one: the point may be a saddle.
#pragma once

#include "optim/small/bounded_function.hpp"

namespace xel::optim {

struct LocalSearch {
    BoundedFunction& function;
    const FreeSet& free;
    double longest;   // step
    double expected;  // value at the solution, or unset_number

    const double *x, *g;  // the point
    double f;
    double *found_x, *found_g, *p;  // the lower one, and a step that led there
    double found_f = 0.0, step = 0.0;

    enum class Ending {
        lower,
        none_lower,
        no_change,  // the function seems to be constant
        stopped,
    };
    Ending run();

private:
    Ending explore_variables();
    Ending try_point(double length, bool& changed);
    bool make_up_direction();
    Ending search_line();
};

}  // namespace xel::optim
