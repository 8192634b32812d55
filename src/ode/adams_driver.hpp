// Adams methods over a range in one call.
#pragma once

#include "ode/one_call.hpp"

namespace xel::ode {

void integrate_smooth(const Report& report, const OneCall& call, System f);

}  // namespace xel::ode
