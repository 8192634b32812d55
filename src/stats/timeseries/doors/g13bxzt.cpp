// g13bxz: the orders of a transfer-function model in two flat arrays.
#include <algorithm>
#include <cstddef>

#include "xel/internal/g13.h"

void g13bxz(const Xel_ArimaOrders* arimav, const Xel_TransfOrders* transfv, Integer nseries, Integer mr[], Integer mt[])
{
    const Xel_ArimaOrders& o = *arimav;
    const Integer noise[] = {o.p, o.d, o.q, o.bigp, o.bigd, o.bigq, o.s};
    std::copy_n(noise, 7, mr);
    if (nseries < 2) return;
    for (const Integer* orders : {transfv->b, transfv->q, transfv->p, transfv->r})
        mt = std::copy_n(orders, nseries - std::ptrdiff_t{1}, mt);
}
