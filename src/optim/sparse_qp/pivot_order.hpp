// The order of pivots tells which variables make a good basis.
#pragma once

#include <algorithm>

#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

// Puts the variables of a list into the order of the pivots, which are places in it: the first m become basic, the
// others superbasic. Returns how many of these weren't; if all were, they keep the order they had. before: count
// elements to work with. First: the number of the first place and of the first variable, which is 1 in the arrays of
// some callers.
template <Integer First = 0, class Code>
Integer take_pivot_order(Integer m, Integer count, const Integer pivots[], Integer listed[], Code status[],
                         Integer before[])
{
    std::copy_n(listed, count, before);
    Integer swaps = 0;
    for (Integer k = 0; k < count; ++k) {
        const Integer variable = listed[k] = before[pivots[k] - First], j = variable - First;
        const Code code = static_cast<Code>(k < m ? Status::basic : Status::superbasic);
        swaps += k >= m && status[j] != code;
        status[j] = code;
    }
    if (swaps == 0) std::copy(before + m, before + count, listed + m);
    return swaps;
}

}  // namespace xel::optim::sparse
