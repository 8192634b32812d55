// The check of the bounds that a caller gives for variables and constraints.
#pragma once

#include <cmath>

#include "frame/report.hpp"

namespace xel::optim {

// Whether bl[j] <= bu[j] for from <= j < to; else reports Crossed, with the number that j has from base on. Where Equal
// is given, two equal bounds must be smaller than infinite in magnitude.
//
//     bounds_suit<XE_BOUND>(report, bl, bu, 0, n) && bounds_suit<XE_BOUND_LCON>(report, bl, bu, n, n + nclin, n)
template <Integer Crossed, Integer Equal = 0>
bool bounds_suit(const Report& report, const double bl[], const double bu[], std::ptrdiff_t from, std::ptrdiff_t to,
                 std::ptrdiff_t base = 0, double infinite = 0)
{
    for (std::ptrdiff_t j = from; j < to; ++j) {
        if (!(bl[j] <= bu[j])) return report.refuse<Crossed>(j - base + 1, j);
        if constexpr (Equal != 0)
            if (bl[j] == bu[j] && std::abs(bl[j]) >= infinite) return report.refuse<Equal>(j - base + 1, j, j);
    }
    return true;
}

}  // namespace xel::optim
