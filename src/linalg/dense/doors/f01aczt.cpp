// f01acz: f01acc for callers without an error record, to an accuracy of their choice.
#include "linalg/dense/inverse_beneath.hpp"
#include "xel/internal/f01.h"

void f01acz(Integer n, double eps, double a[], Integer tda, double b[], Integer tdb, double z[], Integer* iter,
            Integer* ifail)
{
    *iter = 0;
    *ifail = !xel::invert_beneath(n, {a, tda}) ? 1 : !xel::refine_inverse(n, eps, {a, tda}, {b, tdb}, z, *iter) ? 2 : 0;
}
