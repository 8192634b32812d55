// y90tfc: ranks complex numbers by their sizes, the largest first.
#include <cmath>
#include <utility>

#include "testsupport/gap_sort.hpp"
#include "xel/y90.h"

void y90tfc(Integer n, const double zr[], const double zi[], Integer perm[], Integer rank[])
{
    const auto size = [=](Integer k) { return std::sqrt(zr[k - 1] * zr[k - 1] + zi[k - 1] * zi[k - 1]); };
    for (Integer i = 0; i < n; ++i) perm[i] = i + 1;
    // Only the one-based indices in perm move; zr and zi stay as they are.
    xel::testsupport::sort_over_gaps(
        n, [=](std::ptrdiff_t i, std::ptrdiff_t j) { return size(perm[j]) > size(perm[i]); },
        [=](std::ptrdiff_t i, std::ptrdiff_t j) { std::swap(perm[i], perm[j]); });
    // This inverts perm: sizes 1, 5, 3 give perm 2, 3, 1 and rank 3, 1, 2.
    for (Integer i = 0; i < n; ++i) rank[perm[i] - 1] = i + 1;
}
