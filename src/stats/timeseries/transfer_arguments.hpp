// The orders of a transfer-function model as callers give them.
#pragma once

#include "frame/report.hpp"
#include "stats/timeseries/transfer_model.hpp"

namespace xel::stats {

bool accepts_orders_of_noise(const Report& report, const Xel_ArimaOrders& orders);
// The same, and whether the series is long enough for the model.
bool accepts_noise_model(const Report& report, const Xel_ArimaOrders& orders, Integer nxxy);
bool accepts_transfer_record(const Report& report, const Xel_TransfOrders* transfv, Integer nseries);
// Copies the orders of each input; false if one is refused.
bool take_inputs(const Report& report, const Xel_TransfOrders& transfv, Integer count, Integer nxxy,
                 InputOrders inputs[]);

}  // namespace xel::stats
