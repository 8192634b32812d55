// g13bxc: initialises the options of transfer-function models.
#include "stats/timeseries/transfer_options.hpp"

void g13bxc(Xel_G13_Opt* options)
{
    if (options != nullptr) xel::stats::initialise(*options);
}
