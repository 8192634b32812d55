// x05aac: the calendar time in seconds.
#include <ctime>

#include "frame/report.hpp"

Integer x05aac()
{
    const std::time_t now = std::time(nullptr);
    if (now == static_cast<std::time_t>(-1)) xel::Report("x05aac", nullptr).error<XE_SYSTEM_TIME>();
    // Folded, so that it stays positive when the seconds pass 2^31.
    return static_cast<Integer>(now & 0x7fffffff);
}
