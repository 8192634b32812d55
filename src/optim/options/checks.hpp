// Checks of an option's value, and the report of one that fails: on a call, and on reading a file.
#pragma once

#include "optim/options/solver.hpp"

namespace xel::optim {

enum class Place { call, file };

bool among(Choices choices, double x);

// Reports that x, the value of the member, is out of the range.
void report_range(const Member& member, double x, const Range& range, const Settings& in_force, Place place,
                  const Report& report);

}  // namespace xel::optim
