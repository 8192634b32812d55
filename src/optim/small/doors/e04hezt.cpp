// e04hez: the gradient of a sum of squares.
#include <algorithm>
#include <cstddef>

#include "xel/internal/e04.h"

// g := 2 J' f. Every element of J counts: one that is not a number shows in g.
void e04hez(Integer m, Integer n, const double f[], const double fjac[], Integer tdfjac, double g[])
{
    if (n <= 0) return;
    std::fill_n(g, n, 0.0);
    for (std::ptrdiff_t i = 0; i < m; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) g[j] += f[i] * fjac[i * tdfjac + j];
    for (Integer j = 0; j < n; ++j) g[j] *= 2.0;
}
