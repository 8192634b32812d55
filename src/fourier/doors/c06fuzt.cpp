// c06fuz: transposes a complex array.
#include "fourier/grid.hpp"
#include "xel/internal/c06.h"

// Element i * n + j of a lands at j * m + i of b, so the arrays must be distinct.
void c06fuz(const double ar[], const double ai[], double br[], double bi[], Integer m, Integer n)
{
    xel::fourier::copy(m, n, {ar, n, 1}, {br, 1, m});
    xel::fourier::copy(m, n, {ai, n, 1}, {bi, 1, m});
}
