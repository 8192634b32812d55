// g13byc: makes room for the orders of transfer functions.
#include "frame/workspace.hpp"
#include "stats/timeseries/transfer_options.hpp"

// Gives the four order arrays one shared block and notes each pointer twice, so that g13bzc can
// later tell whether a pointer still leads into it. With nseries = 4 there are 3 inputs, and q, p
// and r start at elements 3, 6 and 9. With nseries = 1 the pointers stay null and the marker is
// left alone.
void g13byc(Integer nseries, Xel_TransfOrders* transfv, XelError* fail)
{
    const xel::Report report("g13byc", fail);
    if (!report.at_least("nseries", nseries, 1)) return;
    if (transfv == nullptr) return report.success();

    Xel_TransfOrders& o = *transfv;
    // Nulls go in before the allocation, so a failure leaves no stale pointers behind; anything
    // they held before is not freed here.
    o.b = o.q = o.p = o.r = o.b_twin = o.q_twin = o.p_twin = o.r_twin = nullptr;
    if (nseries > 1) {
        o.marker = xel::stats::orders_mark;
        const std::ptrdiff_t inputs = nseries - 1;
        Integer* const block = xel::allocate<Integer>(4, inputs);
        if (block == nullptr) return report.out_of_memory();
        o.b = o.b_twin = block;
        o.q = o.q_twin = block + inputs;
        o.p = o.p_twin = block + 2 * inputs;
        o.r = o.r_twin = block + 3 * inputs;
    }
    report.success();
}
