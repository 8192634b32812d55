// g13bhx: the response to the next values of an input.
#include "stats/timeseries/forecasts.hpp"
#include "xel/internal/g13.h"

void g13bhx(const double state[], Integer offset, Integer npar, double /*x*/[], Integer nx, double /*z*/[], Integer nz,
            const double para[], Integer poffset, const double future[], double out[], Integer nfv)
{
    using namespace xel::stats;
    const Integer q = npar - nz;
    const InputOrders input{nx - 1 - q, q, nz - 1, InputOrders::transfer};
    forecast_response(input, para + poffset, state + offset, nfv, future, out);
}
