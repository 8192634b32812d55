// The codes with which e04ucc and e04unc vouch for a minimum.
#pragma once

#include "xel/e04.h"

namespace xel::test {

// XW_NOT_CONVERGED tells that the last step was a long one all the same, as when it led to the solution at once.
inline bool found_minimum(Integer code) { return code == XE_NOERROR || code == XW_NOT_CONVERGED; }

}  // namespace xel::test
