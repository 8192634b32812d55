// Reads the options of integer programming from a file.
#include "optim/options/option_file.hpp"

void h02xyc(const char* name, const char* optfile, Xel_IP_Options* options, Boolean print, const char* outfile,
            XelError* fail)
{
    xel::optim::read_options(name, optfile, *options, print != FALSE, outfile, xel::Report("h02xyc", fail));
}
