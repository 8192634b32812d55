// Looks around a point where the gradient vanishes for a lower one: the point may be a saddle.
//
//     explore_variables   moves all variables together, each towards its farther bound, until the function changes
//     make_up_direction   is another one, in which they go up and down in turns,
//     search_line         searches for a minimum along it,
//     turn_back           and once more along the line back to the point: there is a lower one, if that ends lower
//
// With a single variable the first stage tells all. A function that doesn't change there counts as constant.
#pragma once

#include "optim/small/bounded_function.hpp"

namespace xel::optim {

struct LocalSearch {
    BoundedFunction& function;
    const FreeSet& free;
    const ScaledProblem& at;        // the point x, with its gradient g
    double f;                       // the value there,
    double expected;                // and that at the solution, or unset_number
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
    bool make_up_direction();
    void search_line();
    void turn_back();
};

}  // namespace xel::optim
