// g02eaz: a binomial coefficient.
#include "stats/regression/factor_cells.hpp"
#include "xel/internal/g02.h"

// Counts the ways to choose k of n; flag is 1 unless 1 <= k <= n, and 2 on overflow.
Integer g02eaz(Integer k, Integer n, Integer* flag)
{
    *flag = k < 1 || n < k ? 1 : 0;
    if (*flag != 0) return 0;
    const auto [count, overflow] = xel::stats::combinations(k, n);
    if (overflow) *flag = 2;
    return count;
}
