// g13xzc: frees the results in the options of transfer-function models.
#include "stats/timeseries/transfer_options.hpp"

void g13xzc(Xel_G13_Opt* options)
{
    if (options != nullptr && xel::stats::is_initialised(*options)) xel::stats::release_results(*options);
}
