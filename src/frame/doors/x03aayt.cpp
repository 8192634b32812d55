// x03aay: an inner product with a start value, in twice the working precision.
#include "frame/inner_product.hpp"
#include "xel/internal/frame.h"

void x03aay(const double a[], const double b[], Integer n, Integer stepa, Integer stepb, double c1, double c2,
            double* d1, double* d2)
{
    xel::PairSum sum(c1, c2);
    sum.add_products(n, a, stepa, b, stepb);
    *d1 = sum.value();
    *d2 = sum.remainder();
}
