// f02waz: multiplies a vector by the transposed orthogonal factor that f01qac has left.
#include <algorithm>

#include "linalg/dense/stored_reflections.hpp"
#include "xel/internal/f02.h"

void f02waz(Integer m, Integer n, const double a[], Integer tda, const double z[], const double x[], double y[],
            Integer* code)
{
    if (y != x) std::copy_n(x, m, y);
    if (!xel::multiply_by_guarded_reflections(Transpose, {m, n, {a, tda}, z}, 1, {y, 1})) *code = XE_ALLOC_FAIL;
}
