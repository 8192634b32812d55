// The order of pivots tells which variables make a good basis.
#pragma once

#include <algorithm>
#include <type_traits>

#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

// Puts the variables of a list into the order of the pivots, which are places in it, from 1: the first m become basic,
// the others superbasic. Returns how many of these weren't; if all were, they keep the order they had. before: count
// elements to work with.
template <class Codes>
Integer take_pivot_order(Integer m, Integer count, const Integer pivots[], Integer listed[], Codes status,
                         Integer before[])
{
    using Code = std::remove_reference_t<decltype(status[0])>;
    std::copy_n(listed, count, before);
    Integer swaps = 0;
    for (Integer k = 0; k < count; ++k) {
        const Integer j = listed[k] = before[pivots[k] - 1];
        const Code code = static_cast<Code>(k < m ? Status::basic : Status::superbasic);
        swaps += k >= m && status[j] != code;
        status[j] = code;
    }
    if (swaps == 0) std::copy(before + m, before + count, listed + m);
    return swaps;
}

}  // namespace xel::optim::sparse
