// Reports on the passes of a reweighted fit.
#pragma once

#include "stats/regression/reweighted_fit.hpp"
#include "xel/internal/frame.h"

namespace xel::stats {

inline bool is_due(const ReweightedFit& fit, Integer period) { return period > 0 && fit.passes % period == 0; }

void print_pass(Xel_OutFile& file, const ReweightedFit& fit, Integer parameters, const double b[]);
// Prints a pass on the advisory unit.
void print_pass_on_unit(const ReweightedFit& fit, Integer parameters, const double b[]);

}  // namespace xel::stats
