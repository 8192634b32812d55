// g05cgc: restores the calling thread's generator from a saved state.
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "random/saved_state.hpp"
#include "xel/internal/g05.h"

using namespace xel::random;

void g05cgc(const Integer istate[9], const double xstate[4], XelError* fail)
{
    const xel::Report report("g05cgc", fail);
    const std::int64_t sum = check_sum(istate);
    const double difference = std::fabs(xstate[0] - check_value(sum, xstate));
    // The real check value may be off by a few rounding errors. The strict comparison also refuses
    // an xstate[0] that is zero or NaN.
    const bool intact = sum == istate[0] && difference < 4.0 * xel::precision * std::fabs(xstate[0]);
    if (!intact) return report.error<XE_STATE_CORRUPT>();

    // Reached only when both checks hold, so a refused state leaves the generator untouched.
    restore(this_thread_generator(), istate + 1, xstate + 1);
    report.success();
}
