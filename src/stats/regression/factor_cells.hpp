// The cells of a cross-classification by factors, and combinations of them.
//
// products[i] is the product of the numbers of levels of the factors 0 to i. A cell has an index, from 1 on and with
// the first factor varying fastest, and a level of each factor, from 1 on.
#pragma once

#include <algorithm>
#include <cstdint>

#include "xel/types.h"

namespace xel::stats {

// levels_of_cell and cell_of_levels return whether there is such a cell, as far as the upper limits tell.
inline bool levels_of_cell(const Integer products[], Integer factors, Integer index, Integer levels[])
{
    if (index > products[factors - 1]) return false;
    Integer rest = index - 1;
    for (Integer i = factors - 1; i > 0; --i) {
        levels[i] = rest / products[i - 1] + 1;
        rest %= products[i - 1];
    }
    levels[0] = rest + 1;
    return true;
}
inline bool cell_of_levels(const Integer products[], Integer factors, const Integer levels[], Integer& index)
{
    for (Integer i = 0; i < factors; ++i)
        if (levels[i] > (i == 0 ? products[0] : products[i] / products[i - 1])) return false;
    index = levels[0];
    for (Integer i = 1; i < factors; ++i) index += (levels[i] - 1) * products[i - 1];
    return true;
}

// How many ways there are to take k of n, 1 <= k <= n. Overflow is seen a little early: before a division.
struct Combinations {
    Integer count;
    bool overflow;
};
inline Combinations combinations(Integer k, Integer n)
{
    const Integer few = std::min(k, n - k), many = n - few;
    Integer count = few == 0 ? 1 : many + 1;
    for (Integer i = 2; i <= few; ++i) {
        if (count > INT32_MAX / (many + i)) return {INT32_MAX, true};
        count = count * (many + i) / i;
    }
    return {count, false};
}

}  // namespace xel::stats
