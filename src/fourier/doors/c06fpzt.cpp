// c06fpz: the radices of the trigonometric table.
#include <algorithm>

#include "fourier/roots.hpp"
#include "xel/internal/c06.h"

void c06fpz(Integer n, Integer* nf, Integer fac[30])
{
    const xel::fourier::Factors factors = xel::fourier::table_factors(n);
    *nf = factors.count;
    std::copy_n(factors.radix, factors.count, fac);
}
