// c06fqq: halves the real elements of many Hermitian sequences.
#include <cstddef>

#include "xel/internal/c06.h"

void c06fqq(double x[], Integer m, Integer n)
{
    for (std::ptrdiff_t row = 0; row < m; ++row) {
        x[row * n] *= 0.5;
        if (n % 2 == 0) x[row * n + n / 2] *= 0.5;
    }
}
