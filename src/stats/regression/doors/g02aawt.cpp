// g02aaw_f: the whole of a symmetric matrix in the place of its packed upper triangle.
#include <cstddef>

#include "xel/internal/g02.h"

void g02aaw_f(Integer n, Integer ld, double a[])
{
    if (ld < n) return;
    // The triangle is spread from its end on, so that nothing is written that is still to be read.
    for (std::ptrdiff_t j = n - 1; j >= 0; --j)
        for (std::ptrdiff_t i = j; i >= 0; --i) a[j * ld + i] = a[j * (j + 1) / 2 + i];
    for (std::ptrdiff_t j = 0; j < n; ++j)
        for (std::ptrdiff_t i = 0; i < j; ++i) a[i * ld + j] = a[j * ld + i];
}
