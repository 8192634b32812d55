// g13bzc: frees the orders of transfer functions.
#include "frame/workspace.hpp"
#include "stats/timeseries/transfer_options.hpp"

void g13bzc(Xel_TransfOrders* transfv)
{
    if (transfv == nullptr || transfv->marker != xel::stats::orders_mark) return;
    Xel_TransfOrders& o = *transfv;
    const auto forget = [](Integer*& place, Integer*& twin) {
        if (twin == place) place = twin = nullptr;
    };
    forget(o.r, o.r_twin);
    forget(o.p, o.p_twin);
    forget(o.q, o.q_twin);
    // All of them stand in the first one's block.
    if (o.b == nullptr || o.b != o.b_twin) return;
    xel::release(o.b);
    o.b_twin = nullptr;
}
