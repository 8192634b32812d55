/*
 * Checks the two ends of a range, first each against 1 and count, then against each other; the
 * first fault is reported and gives false.
 */
#include "optim/options/shared_tables.hpp"

namespace xel::optim {

bool checked_range(const Settings& callers, const Member& start, const Member& stop, Integer count,
                   const char* count_name, const Report& report)
{
    const auto first = static_cast<Integer>(callers[start]), last = static_cast<Integer>(callers[stop]);
    for (const Member* const m : {&start, &stop}) {
        if (!callers.has(*m)) continue;
        const Text name("options.%s", m->name);
        const auto at = static_cast<Integer>(callers[*m]);
        if (at < 1) report.error<XE_INT_OPT_ARG_LT>(name, at, name, "1");
        else if (at > count) report.error<XE_INT_OPT_ARG_GT>(name, at, name, count_name);
        else continue;
        return false;
    }
    // An end that isn't set holds no position to compare. With both set, 5 to 3 is refused and 4
    // to 4 accepted.
    if (!callers.has(start) || !callers.has(stop) || first <= last) return true;
    const Text start_name("options.%s", start.name), stop_name("options.%s", stop.name);
    return report.refuse<XE_2_INT_OPT_ARG_CONS>(start_name, first, stop_name, last, start_name, "<=", stop_name);
}

}  // namespace xel::optim
