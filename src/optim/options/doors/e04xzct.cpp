// Frees the arrays that solvers allocated in their options record.
#include "optim/options/free_by_name.hpp"

void e04xzc(Xel_Optim_Options* options, const char* member, XelError* fail)
{
    xel::optim::free_by_name(options, member, xel::Report("e04xzc", fail));
}
