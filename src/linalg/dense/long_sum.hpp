// Long sums whose order doesn't matter.
#pragma once

#include <cstddef>

namespace xel {

// term(0) + ... + term(n-1), in several sums, so that an addition needn't wait for the one before.
template <class Term>
double long_sum(std::ptrdiff_t n, Term term)
{
    double sums[8] = {};
    std::ptrdiff_t k = 0;
    for (; k + 8 <= n; k += 8)
        for (int lane = 0; lane < 8; ++lane) sums[lane] += term(k + lane);
    double sum = 0.0;
    for (; k < n; ++k) sum += term(k);
    for (const double part : sums) sum += part;
    return sum;
}

}  // namespace xel
