// What the workers on the elements m1 to m2 of a vector, counted from 1, have in common.
#pragma once

#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/permutation.hpp"

namespace xel {

// ending: of the message; some workers print an empty line after it.
inline bool accepts_section(const IfailReport& report, Integer m1, Integer m2, const char* ending)
{
    if (m1 >= 1 && m1 <= m2) return true;
    return report.refuse(1,
                         " ** On entry, one or more of the following parameter values is illegal\n"
                         "    M1 =%16ld  M2 =%16ld%s",
                         m1, m2, ending);
}

inline bool descends(const char* order) { return *order == 'D' || *order == 'd'; }

inline bool accepts_order(const IfailReport& report, const char* order, const char* ending)
{
    if (descends(order) || *order == 'A' || *order == 'a') return true;
    return report.refuse(2, " ** On entry, ORDER has an illegal value: ORDER = %1.1s%s", order, ending);
}

// name: of the vector, as the message shows it.
inline bool accepts_permutation(const IfailReport& report, const char* name, Integer p[], Integer m1, Integer m2,
                                const char* ending)
{
    const PermutationFault fault = check_permutation(p + m1 - 1, m2 - m1 + 1, m1);
    if (fault == PermutationFault::none) return true;
    return report.refuse(static_cast<Integer>(fault),
                         " ** %s(M1:M2) does not contain a permutation of the integers M1 to M2%s", name, ending);
}

// sort(first, last) sorts a vector in ascending order.
template <class T, class Sort>
void sort_section(const IfailReport& report, T v[], Integer m1, Integer m2, const char* order, Sort sort)
{
    if (!accepts_section(report, m1, m2, "\n") || !accepts_order(report, order, "\n")) return;
    T *const first = v + m1 - 1, *const last = v + m2;
    sort(first, last);
    if (descends(order)) std::reverse(first, last);
    report.success();
}

}  // namespace xel
