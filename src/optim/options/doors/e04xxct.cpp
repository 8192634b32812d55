// Initialises the options of a solver.
#include "optim/options/members.hpp"

void e04xxc(Xel_Optim_Options* options)
{
    if (options != nullptr) xel::optim::initialise(*options);
}
