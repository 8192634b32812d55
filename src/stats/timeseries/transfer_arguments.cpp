/*
 * Checks the orders that callers give for a transfer-function model and copies those of the
 * inputs. Each check reports the first fault it finds and returns false, so callers need only
 * stop. accepts_noise_model builds on accepts_orders_of_noise and adds what depends on the length
 * of the series. take_inputs reads the record's arrays, which accepts_transfer_record must have
 * accepted before.
 */
#include "stats/timeseries/transfer_arguments.hpp"

#include <algorithm>

#include "stats/timeseries/transfer_options.hpp"

namespace xel::stats {

bool accepts_orders_of_noise(const Report& report, const Xel_ArimaOrders& o)
{
    const bool seasonal = o.bigp > 0 || o.bigd > 0 || o.bigq > 0;
    // A season of 0 is accepted as long as no seasonal order is positive.
    if (std::min({o.p, o.d, o.q, o.bigp, o.bigd, o.bigq, o.s}) >= 0 && (!seasonal || o.s > 0)) return true;
    return report.refuse<XE_ARIMA_INPUT>(o.p, o.d, o.q, o.bigp, o.bigd, o.bigq, o.s);
}

bool accepts_noise_model(const Report& report, const Xel_ArimaOrders& o, Integer nxxy)
{
    if (!accepts_orders_of_noise(report, o)) return false;
    // In long long, since the product of two large orders needn't fit into an Integer.
    const auto span = [&](Integer order, Integer seasonal) { return order + static_cast<long long>(o.s) * seasonal; };
    // Differencing uses up d + s * bigd values: with d = 1, s = 12 and bigd = 1, 14 values leave
    // one and 13 are refused.
    if (nxxy - span(o.d, o.bigd) < 1) return report.refuse<XE_DIFORDER_LEN_INCONSIST>(nxxy, o.d, o.s, o.bigd);
    // Sums of several such lengths are to fit into the integers that count memory.
    constexpr long long longest = 1 << 24;
    if (std::max(span(o.p, o.bigp), span(o.q, o.bigq)) <= longest) return true;
    report.out_of_memory();
    return false;
}

bool accepts_transfer_record(const Report& report, const Xel_TransfOrders* transfv, Integer nseries)
{
    if (transfv == nullptr || transfv->marker != orders_mark || transfv->b == nullptr)
        return report.refuse<XE_G13_ORDERS_NOT_INIT>();
    // The twins still tell how many series the record was made for when the caller has put other arrays there.
    const std::ptrdiff_t room = transfv->b_twin == nullptr ? nseries : transfv->q_twin - transfv->b_twin + 1;
    // Twins 3 elements apart make room for 4 series.
    if (room >= nseries) return true;
    return report.refuse<XE_NSER_INCONSIST>(room, nseries);
}

bool take_inputs(const Report& report, const Xel_TransfOrders& o, Integer count, Integer nxxy, InputOrders inputs[])
{
    const auto within = [&](const char* name, const char* relation, Integer value, Integer i, Integer low,
                            Integer high) {
        if (value >= low && value <= high) return true;
        return report.refuse<XE_INT_ARRAY_2>(value, name, i, name, low, relation, high);
    };
    // Every r is checked first, as it decides whether the other orders of an input count.
    for (Integer i = 0; i < count; ++i)
        if (!within("transfv.r", "<= r[i] <=", o.r[i], i, 1, 3)) return false;
    for (Integer i = 0; i < count; ++i) {
        inputs[i] = {0, 0, 0, o.r[i]};
        // A simple input keeps zeros, and its b, q and p aren't looked at.
        if (o.r[i] == InputOrders::simple) continue;
        if (!within("transfv.b", "<= b[i] <=", o.b[i], i, 0, nxxy) ||
            !within("transfv.q", "<= q[i] <=", o.q[i], i, 0, nxxy) ||
            !within("transfv.p", "<= p[i] <=", o.p[i], i, 0, nxxy))
            return false;
        inputs[i] = {o.b[i], o.q[i], o.p[i], o.r[i]};
    }
    return true;
}

}  // namespace xel::stats
