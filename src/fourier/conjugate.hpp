// Conjugates of sequences in half-complex storage.
#pragma once

#include "xel/types.h"

namespace xel::fourier {

inline void conjugate_half_complex(Integer rows, Integer n, double* x)
{
    for (Integer i = 0; i < rows; ++i, x += n)
        for (Integer j = n / 2 + 1; j < n; ++j) x[j] = -x[j];
}

}  // namespace xel::fourier
