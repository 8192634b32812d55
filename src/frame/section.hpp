// What the workers on the elements m1 to m2 of a vector, counted from 1, check alike.
#pragma once

#include "frame/ifail.hpp"

namespace xel {

// ending: of the message; some workers print an empty line after it.
inline bool accepts_section(const IfailReport& report, Integer m1, Integer m2, const char* ending)
{
    if (m1 >= 1 && m1 <= m2) return true;
    report.error(1,
                 " ** On entry, one or more of the following parameter values is illegal\n"
                 "    M1 =%16ld  M2 =%16ld%s",
                 m1, m2, ending);
    return false;
}

inline bool descends(const char* order) { return *order == 'D' || *order == 'd'; }

inline bool accepts_order(const IfailReport& report, const char* order, const char* ending)
{
    if (descends(order) || *order == 'A' || *order == 'a') return true;
    report.error(2, " ** On entry, ORDER has an illegal value: ORDER = %1.1s%s", order, ending);
    return false;
}

}  // namespace xel
