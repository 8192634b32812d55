// Initialises the options of integer programming.
#include "optim/options/members.hpp"

void h02xxc(Xel_IP_Options* options)
{
    if (options != nullptr) xel::optim::initialise(*options);
}
