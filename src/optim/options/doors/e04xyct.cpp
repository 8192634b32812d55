// Reads the options of a solver from a file.
#include "optim/options/option_file.hpp"

void e04xyc(const char* name, const char* optfile, Xel_Optim_Options* options, Boolean print, const char* outfile,
            XelError* fail)
{
    xel::optim::read_options(name, optfile, *options, print != FALSE, outfile, xel::Report("e04xyc", fail));
}
