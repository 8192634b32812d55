// Frees the arrays that the library allocated in the options of integer programming.
#include "optim/options/free_by_name.hpp"

void h02xzc(Xel_IP_Options* options, const char* member, XelError* fail)
{
    xel::optim::free_by_name(options, member, xel::Report("h02xzc", fail));
}
