// Elements as vectors want them: the real parts of several side by side, then their imaginary parts a distance on.
#pragma once

#include "xel/types.h"

namespace xel {

template <class T>
inline constexpr int parts = sizeof(T) / sizeof(double);

inline void split(double x, double* at, int) { *at = x; }
inline void split(Complex x, double* at, int distance)
{
    at[0] = x.re;
    at[distance] = x.im;
}
inline void join(double& x, const double* at, int) { x = *at; }
inline void join(Complex& x, const double* at, int distance) { x = {at[0], at[distance]}; }

}  // namespace xel
